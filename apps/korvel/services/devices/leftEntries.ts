import { sittingNow, sittingsAt } from '@/apps/korvel/offline/devices/sittings';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { isSelf, isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import { handOver, refusedGroups } from '@/apps/korvel/offline/store/waitingRows';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';

/**
 * Entries that somebody who has left had made on this device. The cloud takes them in nobody's name but that
 * of who answers for them.
 */
export interface LeftEntries {
  names: string;
  count: number;
  groups: readonly string[];
}

/** Undefined where there is nothing, or nobody who may decide about it. */
export async function findLeftEntries(): Promise<LeftEntries | undefined> {
  const refused = await refusedGroups();
  if (refused.length === 0) return undefined;
  const session = await requireRight('remittance.approve').catch(() => null);
  if (!session || (await readStoredAuthUserId()) !== session.userId) return undefined;
  const [sittings, { employees }] = await Promise.all([sittingsAt(session), loadEmployeeCache()]);
  const whoLeft = (sittingId: string) => {
    const sitting = sittings.find(({ id }) => id === sittingId);
    const who = employees.find(
      (employee) =>
        sitting && (employee.id === sitting.employeeId || isSelf({ userId: sitting.userId }, employee)),
    );
    return who && (who.deletedAt || isSeparated(who)) ? who.fullName : undefined;
  };
  const left = refused.flatMap(({ group, count }) => {
    const names = (group.split(' ')[0] ?? '').split(',').map(whoLeft);
    return names.every(Boolean) ? [{ group, count, names }] : [];
  });
  if (left.length === 0) return undefined;
  return {
    names: [...new Set(left.flatMap(({ names }) => names))].join(', '),
    count: left.reduce((sum, { count }) => sum + count, 0),
    groups: left.map(({ group }) => group),
  };
}

/** Sends them: whoever is signed in here answers for them from now on. */
export async function sendLeftEntries({ groups }: LeftEntries): Promise<void> {
  const { businessId } = await requireRight('remittance.approve');
  const sitting = await sittingNow(businessId);
  await handOver(groups, sitting?.id);
  requestOperationalSync('left entries');
}

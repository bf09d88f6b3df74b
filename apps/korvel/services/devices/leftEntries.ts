import { sittingNow, sittingsAt } from '@/apps/korvel/offline/devices/sittings';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import { isSelf, isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import { handOver, refusedGroups } from '@/apps/korvel/offline/store/waitingRows';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { readStoredAuthUserId } from '@/platform/cloud/storedAuthSession';

/**
 * Entries of somebody who has left, or who has only been here without a network, such as a stand-in for a day. The cloud takes them in
 * nobody's name but that of who answers for them, unless they type their PIN here again.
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
  const whoLeft = (sittingId: string, isForbidden: boolean) => {
    const sitting = sittings.find(({ id }) => id === sittingId);
    const who = employees.find(
      (employee) =>
        sitting && (employee.id === sitting.employeeId || isSelf({ userId: sitting.userId }, employee)),
    );
    const isUnproved = isForbidden && sitting?.endedAt !== undefined && !sitting.isProved;
    return who && (isUnproved || who.deletedAt || isSeparated(who)) ? who.fullName : undefined;
  };
  const left = refused.flatMap(({ group, count, forbidden }) => {
    const names = (group.split(' ')[0] ?? '').split(',').map((id) => whoLeft(id, forbidden > 0));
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

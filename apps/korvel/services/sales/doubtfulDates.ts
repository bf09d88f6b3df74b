import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { believedTime, NOTICED_MS, sayOfClock } from '@/apps/korvel/offline/store/believedClock';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { nextChangeTime } from '@/apps/korvel/offline/store/changeClock';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type ClockStanding,
  clockStanding,
  wentOnSince,
} from '@/apps/korvel/services/attendance/trustedClock';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { philippineMinute } from '@/platform/values/businessDate';

// Sales bear the time of their device. One whose clock was wrong has them on another day, where nobody looks for them: they are marked, and
// the owner says which day it was.

const isOpen = "doubted_at IS NOT NULL AND status <> 'voided'";

/** The sales of one device on one day, as its clock had it. */
export interface DoubtfulDay {
  id: string;
  day: string;
  device: string | null;
  count: number;
  total: number;
}

export const doubtfulDays = (branch: BranchScope): Promise<DoubtfulDay[]> =>
  salesLedger.select<DoubtfulDay>(
    `min(id) AS id, day, json_extract(value, '$.sourceDeviceLabel') AS device, count(*) AS count, total(total) AS total`,
    branch,
    { where: isOpen, group: '2, 3', order: 'day DESC' },
  );

export async function sayDay(
  branch: BranchScope,
  { day, device }: DoubtfulDay,
  trueDay: string,
): Promise<void> {
  await requireRight('remittance.approve');
  const query = {
    where: `${isOpen} AND day = ? AND json_extract(value, '$.sourceDeviceLabel') IS ?`,
    params: [day, device],
  };
  await writeTogether(async (together) => {
    const sales = await salesLedger.find(branch, query, together);
    if (sales.length === 0) return;
    const newest = Math.max(...sales.map(({ updatedAt }) => Date.parse(updatedAt)));
    const datedAt = await nextChangeTime(newest);
    const dated = sales.map((sale): SaleTransaction => {
      const time = philippineMinute(sale.createdAt).slice(11);
      const createdAt = Math.min(Date.parse(`${trueDay}T${time}:00+08:00`), Date.now());
      return { ...sale, createdAt: new Date(createdAt).toISOString(), datedAt };
    });
    await salesLedger.save(dated, together);
  });
}

/** Marks what this device has sold here by its own clock: another's may have been right. */
async function markSold(
  where: string,
  params: readonly string[],
  mark: Pick<SaleTransaction, 'isDateDoubtful' | 'datedAt'>,
): Promise<void> {
  const session = await getKorvelSession();
  if (!session?.businessId) return;
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  // Mostly there is none.
  if ((await salesLedger.count(branch, { where, params })) === 0) return;
  const deviceId = await getOrCreateDeviceId();
  // Another till may void one at this moment: its copy of before, stored over that, would stay.
  await writeTogether(async (together) => {
    const sold = await salesLedger.find(branch, { where, params }, together);
    const own = sold.filter((sale) => sale.deviceId === deviceId);
    await salesLedger.save(
      own.map((sale) => ({ ...sale, ...mark })),
      together,
    );
  });
}

/** The clock was ahead, and is not any more: nobody can have sold tomorrow. */
async function doubtTomorrow(): Promise<void> {
  const soon = new Date(Date.now() + NOTICED_MS).toISOString();
  await markSold('created_at > ? AND doubted_at IS NULL', [soon], {
    isDateDoubtful: true,
    datedAt: undefined,
  });
}

/** The clock is right, and so is what was sold by it since the app was opened, unless somebody has set it meanwhile. */
async function trustSold(): Promise<void> {
  const since = wentOnSince();
  if (since === undefined) return;
  const times = [new Date(since).toISOString(), new Date().toISOString()];
  await markSold('doubted_at IS NOT NULL AND doubted_at BETWEEN ? AND ?', times, { isDateDoubtful: false });
}

/**
 * Looks whether the clock is right. After a week's rest somebody sells before the cloud has answered: its
 * word holds for that as well.
 */
export async function lookAtClock(): Promise<ClockStanding> {
  const before = await believedTime();
  const standing = await clockStanding();
  if (standing.is !== 'right') return standing;
  if (before > Date.now() + NOTICED_MS) await doubtTomorrow();
  await trustSold();
  return standing;
}

/** Somebody has looked at a calendar. */
export async function confirmClock(): Promise<void> {
  await sayOfClock(true);
  await doubtTomorrow();
  await trustSold();
}

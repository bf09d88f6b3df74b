import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { believedTime, NOTICED_MS, sayOfClock } from '@/apps/korvel/offline/store/believedClock';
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

/** What one device has sold on one day, as its clock had it. */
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
  const sales = await salesLedger.find(branch, {
    where: `${isOpen} AND day = ? AND json_extract(value, '$.sourceDeviceLabel') IS ?`,
    params: [day, device],
  });
  if (sales.length === 0) return;
  const newest = Math.max(...sales.map(({ updatedAt }) => Date.parse(updatedAt)));
  const datedAt = await nextChangeTime(newest);
  const dated = sales.map((sale): SaleTransaction => {
    const time = philippineMinute(sale.createdAt).slice(11);
    const createdAt = Math.min(Date.parse(`${trueDay}T${time}:00+08:00`), Date.now());
    return { ...sale, createdAt: new Date(createdAt).toISOString(), datedAt };
  });
  await salesLedger.save(dated);
}

/** The clock was ahead, and is not any more: nobody can have sold tomorrow. */
async function doubtTomorrow(): Promise<void> {
  const session = await getKorvelSession();
  if (!session?.businessId) return;
  const ahead = await salesLedger.find(
    { businessId: session.businessId, branchId: session.branchId },
    {
      where: 'created_at > ? AND doubted_at IS NULL',
      params: [new Date(Date.now() + NOTICED_MS).toISOString()],
    },
  );
  await salesLedger.save(ahead.map((sale) => ({ ...sale, isDateDoubtful: true, datedAt: undefined })));
}

export async function lookAtClock(): Promise<ClockStanding> {
  const before = await believedTime();
  const standing = await clockStanding();
  if (standing.is === 'right' && before > Date.now() + NOTICED_MS) await doubtTomorrow();
  return standing;
}

/** Somebody has looked at a calendar. What was sold by the same clock since the app was opened is right as well. */
export async function confirmClock(): Promise<void> {
  await sayOfClock(true);
  await doubtTomorrow();
  const session = await getKorvelSession();
  const since = wentOnSince();
  if (!session?.businessId || since === undefined) return;
  const sold = await salesLedger.find(
    { businessId: session.businessId, branchId: session.branchId },
    {
      where: 'doubted_at BETWEEN ? AND ?',
      params: [new Date(since).toISOString(), new Date().toISOString()],
    },
  );
  const deviceId = await getOrCreateDeviceId();
  const own = sold.filter((sale) => sale.deviceId === deviceId);
  await salesLedger.save(own.map((sale) => ({ ...sale, isDateDoubtful: false })));
}

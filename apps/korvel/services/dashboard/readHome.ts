import { isSelf } from '@/apps/korvel/offline/employees/employeeRules';
import { staffRecords } from '@/apps/korvel/offline/employees/staffRecords';
import { sumsOf } from '@/apps/korvel/offline/figures/figures';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { isClockDoubtful } from '@/apps/korvel/offline/store/believedClock';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { areSalesComing } from '@/apps/korvel/offline/sync/syncCursors';
import { pageActivities } from '@/apps/korvel/services/activity/activityFeed';
import { startOf } from '@/apps/korvel/services/attendance/attendanceRules';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { cashDrawerService, readDrawer } from '@/apps/korvel/services/cash/cashDrawerService';
import { tasksAmong } from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { type HomeFigures, maySee, type PersonHere, type partRights, type TodaySales } from './homeFigures';
import { isBlind, readHomeFrame } from './homeFrame';

/** Undefined on a new device, until it has heard of them: "no sales yet" would be a mistake. */
async function salesToday(
  branch: BranchScope,
  day: string,
  rights: readonly string[],
): Promise<TodaySales | undefined> {
  const sums = await sumsOf(branch, { from: day, until: day }, ['sales', 'refunds', 'paid:']);
  if (sums.size === 0 && (await areSalesComing(branch))) return undefined;
  const amountOf = (part: string) => sums.get(part)?.amount ?? 0;
  const count = sums.get('sales')?.count ?? 0;
  const isDateDoubtful = count === 0 && (await isClockDoubtful());
  if (await isBlind(branch, rights)) return { count, isDateDoubtful, refunds: 0, byMethod: {} };
  const methods = [...sums].filter(([part]) => part.startsWith('paid:'));
  return {
    total: roundMoney(amountOf('sales') - amountOf('refunds')),
    count,
    isDateDoubtful,
    refunds: amountOf('refunds'),
    byMethod: Object.fromEntries(methods.map(([part, { amount }]) => [part.slice('paid:'.length), amount])),
  };
}

/**
 * The cash of all tills, for those who see them all on the drawer's page; the others have one to answer for.
 */
async function cashInDrawers(branch: BranchScope, rights: readonly string[]) {
  if (await isBlind(branch, rights)) return undefined;
  if ((await areSalesComing(branch)) || (await areSalesComing(branch, 'cash'))) return 'coming';
  const { businessId, branchId } = branch;
  const seesAll = rights.includes('cash.manage') || rights.includes('remittance.approve');
  const [{ expectedCash: total, transactionCount: count }, drawers] = await Promise.all([
    seesAll ? readDrawer(branch) : cashDrawerService.getCurrentDrawer(businessId, branchId),
    seesAll ? cashDrawerService.listBranchDrawers(businessId, branchId) : [],
  ]);
  return { total, count, drawers: drawers.length };
}

/** Lists who is here now. Somebody who came last evening may still be. */
async function peopleHere(branch: BranchScope): Promise<PersonHere[]> {
  const days = await attendanceService.listByRange(branch, businessDateIn(-1), philippineBusinessDate());
  // Whoever forgot to clock out yesterday went home all the same.
  const here = days.filter(
    ({ timeIn, timeOut, review }) => timeIn && !timeOut && !review.includes('no_time_out'),
  );
  const session = await getKorvelSession();
  const files = await staffRecords.getMany(
    branch,
    here.map(({ employeeId }) => employeeId),
  );
  return here.map((day) => {
    const { employeeId, employeeName, timeIn } = day;
    const file = files.find(({ id }) => id === employeeId) ?? { id: employeeId };
    const isOwn = session !== null && isSelf(session, file);
    return { employeeId, employeeName, timeIn, since: startOf(day), isSelf: isOwn };
  });
}

async function ordersToCome(branch: BranchScope) {
  const { records } = await advanceOrderService.page({ ...branch, show: 'waiting' }, { limit: 3 });
  return records.map(({ id, customerName, orderNumber, balanceDue, status }) => ({
    id,
    customer: customerName,
    number: orderNumber,
    balance: Math.max(0, balanceDue),
    status,
  }));
}

/** The headline and the bell tell of the same notices as their page. */
async function noticesOf({ businessId, branchId }: BranchScope) {
  const role = (await getKorvelSession())?.role;
  if (!role) return undefined;
  const notices = await notificationService.listVisible(businessId, branchId, role);
  const unread = notices.filter(({ read }) => !read).length;
  const isNew = unread === 0 && (await areSalesComing({ businessId, branchId }));
  return { reminders: tasksAmong(notices), unread: isNew ? undefined : unread };
}

/** All of Home, from sums that are kept: it takes as long after 100,000 sales as after one. */
export async function readHome(branch: BranchScope, rights: readonly string[]): Promise<HomeFigures> {
  const day = philippineBusinessDate();
  const read = <T>(part: keyof typeof partRights, work: () => Promise<T>): Promise<T | undefined> =>
    maySee(part, rights) ? work().catch(() => undefined) : Promise.resolve(undefined);
  const [frame, sales, cash, stock, clockedIn, orders, orderSums, activity, notices] = await Promise.all([
    readHomeFrame(branch, rights),
    read('sales', () => salesToday(branch, day, rights)),
    read('cash', () => cashInDrawers(branch, rights)),
    read('stock', async () => {
      const {
        lowStockCount: low,
        outOfStockCount: out,
        notCountedCount: uncounted,
      } = await inventoryRepository.summary(branch);
      return { low, out, uncounted };
    }),
    read('clockedIn', () => peopleHere(branch)),
    read('orders', () => ordersToCome(branch)),
    read('orders', () => advanceOrderService.sums(branch)),
    // Home stands open where customers and staff look on: what only some may see has its own pages.
    read('activity', async () => (await pageActivities(branch, { limit: 4, isPassedOn: true })).events),
    noticesOf(branch).catch(() => undefined),
  ]);
  return { ...frame, day, sales, cash, stock, clockedIn, orders, orderSums, activity, ...notices };
}

import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { OPEN_STATUSES } from '@/apps/korvel/offline/purchasing/purchaseOrderState';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { registerFeatureSnapshotBuilder, type ToldFeature } from '@/apps/korvel/services/cloud/syncRegistry';
import { totalsOwed } from '@/apps/korvel/services/customers/customerDebts';
import { pageDebtors } from '@/apps/korvel/services/customers/debtors';
import { debtParts } from '@/apps/korvel/services/customers/debtParts';
import { billService } from '@/apps/korvel/services/purchasing/billService';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { pagePurchaseOrders } from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { billsFeature, creditFeature, purchaseOrdersFeature } from './backOfficeFeatures';
import { featureMoney, featureTime, MAX_FEATURE_ROWS } from './featureFormats';

/**
 * Without `isElsewhere`, what this device tells everybody who may watch the branch. With it, what the cloud knows of another branch, for
 * whoever looks on from here: all that they may see.
 */
export async function timelineFeature(branch: BranchScope, isElsewhere = false): Promise<ToldFeature> {
  // The feed's sources bring every domain with them: a till needs none of them to start.
  const { pageActivities } = await import('@/apps/korvel/services/activity/activityFeed');
  const { events } = await pageActivities(branch, {
    limit: MAX_FEATURE_ROWS,
    hasOthers: isElsewhere,
    isElsewhere,
    isPassedOn: !isElsewhere,
  });
  return {
    title: 'Activity timeline',
    summary: 'The latest changes in the branch.',
    kpis: [{ label: 'Failed', value: String(events.filter(({ hasFailed }) => hasFailed).length) }],
    rows: events.map(({ id, title, description, createdAt, hasFailed }) => ({
      id,
      title,
      subtitle: description,
      value: '',
      meta: featureTime(createdAt),
      status: hasFailed ? 'Failed' : '',
    })),
  };
}

/** The features whose records this app already keeps. The others come with the services of their records. */
export function registerOwnFeatures(): void {
  registerFeatureSnapshotBuilder('timeline', (branch) => timelineFeature(branch));

  registerFeatureSnapshotBuilder(
    'purchase_orders',
    async (branch) => {
      // Only orders that are on their way: a supplier's hundredth delivery is no news.
      const { records } = await pagePurchaseOrders(branch, { statuses: OPEN_STATUSES }, { limit: 500 });
      return purchaseOrdersFeature(
        records.map((order) => ({
          ...order,
          totalAmount: order.totalAmount ?? 0,
          updatedAt: order.createdAt,
        })),
      );
    },
    ['purchasing'],
  );

  registerFeatureSnapshotBuilder(
    'bills',
    async (branch) => {
      const open = await billService.page(branch, { show: 'open' });
      // For a bill that is paid in part, what is left.
      return billsFeature(open.records.map((bill) => ({ ...bill, amount: bill.balance })));
    },
    ['bills'],
  );

  registerFeatureSnapshotBuilder(
    'expenses',
    async (branch) => {
      const until = philippineBusinessDate();
      const { records } = await expenseService.page(branch, {}, { limit: MAX_FEATURE_ROWS });
      const { total, count } = await expenseService.getSummary(branch, `${until.slice(0, 7)}-01`, until);
      return {
        title: 'Expenses',
        summary: 'What the branch has spent this month.',
        kpis: [
          { label: 'Expenses', value: String(count) },
          { label: 'Total', value: featureMoney(total) },
        ],
        rows: records.map((expense) => ({
          id: expense.id,
          title: expense.description,
          subtitle: expense.categoryName,
          value: featureMoney(expense.amount),
          meta: expense.date,
          status: expense.paymentMethod ? paymentMethodLabel(expense.paymentMethod) : '',
        })),
      };
    },
    ['expenses'],
  );

  registerFeatureSnapshotBuilder(
    'credit',
    async (branch) => {
      // The owner reads the same sum, whoever works at the till that tells it.
      const [{ records }, { owing, owed }] = await Promise.all([
        pageDebtors({ ...branch, parts: debtParts }, { after: null, limit: MAX_FEATURE_ROWS }),
        totalsOwed(branch, debtParts),
      ]);
      // Who has paid too much stands in the same list.
      return creditFeature(
        records.filter(({ total }) => total > 0),
        { owing, owed },
      );
    },
    ['customers', 'orders'],
  );

  registerFeatureSnapshotBuilder(
    'attendance',
    async ({ businessId, branchId }) => {
      const today = philippineBusinessDate();
      const days = await attendanceService.listByRange({ businessId, branchId }, today, today);
      const here = days.filter(({ timeIn, timeOut }) => timeIn && !timeOut);
      return {
        title: 'Attendance',
        summary: 'Who is at work today.',
        kpis: [
          { label: 'At work', value: String(here.length) },
          { label: 'Came today', value: String(days.filter(({ timeIn }) => timeIn).length) },
        ],
        rows: days.slice(0, MAX_FEATURE_ROWS).map(({ employeeId, employeeName, timeIn, timeOut }) => ({
          id: employeeId,
          title: employeeName,
          subtitle: [timeIn, timeOut].filter(Boolean).join(' – '),
          value: '',
          meta: '',
          status: timeOut ? 'Went home' : timeIn ? 'At work' : '',
        })),
      };
    },
    ['employees'],
  );

  registerFeatureSnapshotBuilder(
    'settings',
    async ({ businessId }) => {
      const profile = await getBusinessProfile(businessId);
      const percent = (isOn: boolean | undefined, rate: number | undefined) =>
        isOn ? `${rate ?? 0}%` : 'Off';
      return {
        title: 'Settings',
        summary: profile.businessName,
        kpis: [
          { label: 'Tax', value: percent(profile.taxEnabled, profile.taxRate) },
          {
            label: 'Service charge',
            value: percent(profile.serviceChargeEnabled, profile.serviceChargeRate),
          },
        ],
        rows: [],
      };
    },
    ['workspace'],
  );
}

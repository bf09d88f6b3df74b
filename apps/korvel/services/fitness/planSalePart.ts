import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import {
  type FitnessEntitlement,
  fitnessEntitlements,
  standingOf,
} from '@/apps/korvel/offline/fitness/entitlementRecords';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/records';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import { addToLists } from '@/apps/korvel/offline/store/addToLists';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { dayAfter, philippineBusinessDate } from '@/platform/values/businessDate';
import { namedUuid } from '@/platform/values/namedUuid';
import { lastDay, planOf } from './soldPlan';

const isOfMember = ({ businessVertical, customerId, advanceOrderPaymentKind }: SaleTransaction) =>
  businessVertical !== undefined &&
  editionOf(businessVertical).dailyWork === 'gym' &&
  Boolean(customerId) &&
  advanceOrderPaymentKind !== 'deposit';

const plansIn = (sale: SaleTransaction) =>
  sale.items.flatMap((item) => {
    const plan = planOf(item);
    return plan ? [{ item, plan, id: namedUuid('sold plan', sale.id, item.id) }] : [];
  });
type Sold = ReturnType<typeof plansIn>[number];

/** Whoever renews early loses no day of what they have. */
async function startOf(
  { businessId, branchId, customerId = '', createdAt }: SaleTransaction,
  planName: string,
  together: Together,
): Promise<string> {
  const today = philippineBusinessDate(createdAt);
  const own = await fitnessEntitlements.find(
    { businessId, branchId },
    { where: "customer = ? AND kind = 'membership' AND expires >= ?", params: [customerId, today] },
    together,
  );
  const ends = own
    .filter((one) => one.planName === planName && standingOf(one).status !== 'cancelled')
    .map((one) => standingOf(one).expiresAt ?? '');
  return ends.length > 0 ? dayAfter(ends.sort().at(-1) ?? today, 1) : today;
}

async function entitlementOf(
  sale: SaleTransaction,
  { id, item, plan }: Sold,
  together: Together,
): Promise<FitnessEntitlement> {
  const { businessId, branchId, customerId = '', customerName = '', createdAt, userId: createdBy } = sale;
  const startsAt = plan.unit ? await startOf(sale, item.name, together) : philippineBusinessDate(createdAt);
  return {
    ...{ id, businessId, branchId, customerId, customerName, createdAt, createdBy, updatedAt: '' },
    ...{ kind: plan.kind, planName: item.name, startsAt, changes: [] },
    expiresAt: plan.unit ? lastDay(startsAt, plan.unit, item.qty) : undefined,
    includedUses: plan.uses === undefined ? undefined : plan.uses * item.qty,
  };
}

/** The door may be another device, and this one may not have heard of what was sold there: then it is written down again. */
async function takeBack(
  sale: SaleTransaction,
  cause: string,
  returnedOf: (item: TransactionItem) => number,
  together: Together,
): Promise<void> {
  const deviceId = await getOrCreateDeviceId();
  for (const sold of plansIn(sale)) {
    const { id, item, plan } = sold;
    const back = returnedOf(item);
    if (back <= 0) continue;
    const known =
      (await fitnessEntitlements.get(sale, id, together)) ?? (await entitlementOf(sale, sold, together));
    const { expiresAt } = standingOf(known);
    const change = { id: namedUuid('plan taken back', cause, id) };
    const fewer = {
      ...change,
      kind: 'renewed' as const,
      until: plan.unit && expiresAt ? lastDay(dayAfter(expiresAt, 1), plan.unit, -back) : undefined,
      uses: plan.uses && -plan.uses * back,
    };
    const isAll = back >= item.qty;
    const changes = [isAll ? { ...change, kind: 'cancelled' as const } : fewer];
    await fitnessEntitlements.save([addToLists(known, ['changes'], { changes }, deviceId)], together);
  }
}

/** A plan that is sold at the till opens the door from then on, as long as its sale stands. */
export const planSalePart = declareSalePart({
  async sold(sale, together) {
    if (!isOfMember(sale)) return;
    for (const sold of plansIn(sale)) {
      if (await fitnessEntitlements.get(sale, sold.id, together)) continue;
      await fitnessEntitlements.save([await entitlementOf(sale, sold, together)], together);
    }
  },
  voided: (sale, together) =>
    isOfMember(sale) ? takeBack(sale, sale.id, ({ qty }) => qty, together) : undefined,
  returned({ id, lineAllocations }, sale, together) {
    if (!isOfMember(sale)) return undefined;
    const quantityOf = (item: TransactionItem) =>
      lineAllocations.find(({ transactionItemId }) => transactionItemId === item.id)?.quantity ?? 0;
    return takeBack(sale, id, quantityOf, together);
  },
});

import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { keepParty } from '@/apps/korvel/offline/editions/editionRecords';
import {
  type FitnessEntitlement,
  fitnessEntitlements,
} from '@/apps/korvel/offline/fitness/entitlementRecords';
import type { MemberPlan } from '@/apps/korvel/offline/fitness/memberPlan';
import { planOf } from '@/apps/korvel/offline/fitness/soldPlan';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/types';
import { addToLists } from '@/apps/korvel/offline/store/addToLists';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { namedUuid } from '@/platform/values/namedUuid';
import { type PlanStanding, standingsOf } from './plansInTurn';

const isOfMember = ({ businessVertical, customerId, advanceOrderPaymentKind }: SaleTransaction) =>
  businessVertical !== undefined &&
  editionOf(businessVertical).dailyWork === 'gym' &&
  Boolean(customerId) &&
  advanceOrderPaymentKind !== 'deposit';

const planIdOf = (sale: SaleTransaction, item: TransactionItem) => namedUuid('sold plan', sale.id, item.id);

/** Three months with twelve visits are three times a month with four: a part of them that comes back is counted so. */
const soldOf = (
  { qty, productId }: TransactionItem,
  { unit, uses, length = 1 }: Omit<MemberPlan, 'kind'>,
) => ({
  count: qty * length,
  unit,
  uses: uses === undefined ? undefined : uses / length,
  productId,
});

async function boughtBy(
  sale: SaleTransaction,
  item: TransactionItem,
  together: Together,
): Promise<FitnessEntitlement | undefined> {
  const plan = planOf(item);
  if (!plan) return undefined;
  const { businessId, branchId, customerId = '', customerName = '', createdAt, userId: createdBy } = sale;
  const { kind, uses } = plan;
  const id = planIdOf(sale, item);
  const bought: FitnessEntitlement = {
    id,
    businessId,
    branchId,
    customerId,
    customerName,
    createdAt,
    createdBy,
    updatedAt: '',
    saleId: sale.id,
    kind,
    planName: item.name,
    startsAt: philippineBusinessDate(createdAt),
    changes: [],
    includedUses: uses === undefined ? undefined : Math.round(uses * item.qty),
    sold: soldOf(item, plan),
  };
  const standings = await standingsOf(sale, [bought], together);
  const { startsAt, expiresAt } = standings.get(id) as PlanStanding;
  return { ...bought, startsAt, expiresAt };
}

/** The door may be another device, and this one may not have heard of what was sold there: then it is written down again. */
async function takeBack(
  sale: SaleTransaction,
  cause: string,
  returnedOf: (item: TransactionItem) => number,
  together: Together,
): Promise<void> {
  const deviceId = await getOrCreateDeviceId();
  for (const item of sale.items) {
    const back = returnedOf(item);
    if (back <= 0) continue;
    const id = planIdOf(sale, item);
    // What was sold stays what it was, whatever its name says by now.
    const known =
      (await fitnessEntitlements.get(sale, id, together)) ?? (await boughtBy(sale, item, together));
    if (!known) continue;
    // Sold before that was noted, a part that comes back would end all of it.
    const sold = known.sold ?? { ...soldOf(item, planOf(item) ?? {}), productId: undefined };
    const change = { id: namedUuid('plan taken back', cause, id) };
    const isAll = back >= item.qty;
    const changes = [
      isAll
        ? { ...change, kind: 'cancelled' as const }
        : { ...change, kind: 'returned' as const, count: (sold.count * back) / item.qty },
    ];
    await fitnessEntitlements.save(
      [addToLists({ ...known, sold }, ['changes'], { changes }, deviceId)],
      together,
    );
  }
}

/** A plan that is sold at the till opens the door from then on, as long as its sale stands. */
export const planSalePart = declareSalePart({
  async sold(sale, together) {
    if (!isOfMember(sale)) return;
    for (const item of sale.items) {
      if (await fitnessEntitlements.get(sale, planIdOf(sale, item), together)) continue;
      const entitlement = await boughtBy(sale, item, together);
      if (!entitlement) continue;
      await keepParty({ ...entitlement, kind: 'member' }, together);
      await fitnessEntitlements.save([entitlement], together);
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

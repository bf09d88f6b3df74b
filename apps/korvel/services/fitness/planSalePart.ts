import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { keepParty } from '@/apps/korvel/offline/editions/editionRecords';
import {
  type FitnessEntitlement,
  fitnessEntitlements,
} from '@/apps/korvel/offline/fitness/entitlementRecords';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import type { SaleTransaction, TransactionItem } from '@/apps/korvel/offline/sales/types';
import { addToLists } from '@/apps/korvel/offline/store/addToLists';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { editionOf } from '@/apps/korvel/services/editions/businessVerticals';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { namedUuid } from '@/platform/values/namedUuid';
import { type PlanStanding, standingsOf } from './plansInTurn';
import { planOf } from './soldPlan';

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

const soldOf = ({ item, plan: { unit, uses } }: Pick<Sold, 'item' | 'plan'>) => ({
  count: item.qty,
  unit,
  uses,
});

async function entitlementOf(
  sale: SaleTransaction,
  { id, item, plan }: Sold,
  together: Together,
): Promise<FitnessEntitlement> {
  const { businessId, branchId, customerId = '', customerName = '', createdAt, userId: createdBy } = sale;
  const { kind, uses } = plan;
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
    sold: soldOf({ item, plan }),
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
  for (const sold of plansIn(sale)) {
    const { id, item } = sold;
    const back = returnedOf(item);
    if (back <= 0) continue;
    const known =
      (await fitnessEntitlements.get(sale, id, together)) ?? (await entitlementOf(sale, sold, together));
    // Sold before that was noted, a part that comes back would end all of it.
    const whole = { sold: soldOf(sold), ...known };
    const change = { id: namedUuid('plan taken back', cause, id) };
    const isAll = back >= item.qty;
    const changes = [
      isAll
        ? { ...change, kind: 'cancelled' as const }
        : { ...change, kind: 'returned' as const, count: back },
    ];
    await fitnessEntitlements.save([addToLists(whole, ['changes'], { changes }, deviceId)], together);
  }
}

/** A plan that is sold at the till opens the door from then on, as long as its sale stands. */
export const planSalePart = declareSalePart({
  async sold(sale, together) {
    if (!isOfMember(sale)) return;
    for (const sold of plansIn(sale)) {
      if (await fitnessEntitlements.get(sale, sold.id, together)) continue;
      const entitlement = await entitlementOf(sale, sold, together);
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

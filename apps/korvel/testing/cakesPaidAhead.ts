import type { RecordScope } from '@/apps/korvel/offline/store/businessRecord';

/** What a till needs to take an order for another day, and to hand it over. A device of a test has its own. */
export const loadCakeShop = () => ({
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/services/orders/advanceOrderRules') as typeof import('@/apps/korvel/services/orders/advanceOrderRules')),
  ...(require('@/apps/korvel/services/orders/logAdvanceOrder') as typeof import('@/apps/korvel/services/orders/logAdvanceOrder')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/orders/bills/settleCart') as typeof import('@/apps/korvel/services/orders/bills/settleCart')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
});

const cash = (amount: number) => ({
  payments: amount > 0 ? [{ method: 'cash' as const, amount }] : [],
  tendered: amount,
});

interface Wanted {
  productId: string;
  customerId: string;
  deposit: number;
}

/** Luz orders two of five cakes, at ₱500 each, and pays so much ahead. */
export async function orderCakes(
  own: ReturnType<typeof loadCakeShop>,
  branch: RecordScope & { branchId: string },
  { productId, customerId, deposit }: Wanted,
) {
  const place = { ...branch, businessVertical: 'cafe' as const };
  const baked = { ...branch, productId, type: 'purchase', unitCost: 200, sourceId: productId } as const;
  await own.recordStock([{ ...baked, quantityDelta: 5 }]);
  const wanted = own.createPosCart(branch.businessId);
  const terms = {
    status: 'available',
    unit: 'pc',
    itemKind: 'menu_item',
    inventoryPolicy: 'direct',
  } as const;
  wanted.addProduct({ id: productId, productId, name: 'Cake', price: 500, ...terms });
  wanted.updateQty(wanted.view().cart[0]?.cartLineId ?? '', 2);
  wanted.setCustomer({ id: customerId, customerName: 'Luz' });
  const day = { ...own.newSchedule(), deposit };
  const details = own.readSchedule(day, { vertical: 'cafe', total: 1000, hasCustomer: true });
  if (typeof details === 'string') throw new Error(details);
  const paidAhead = await own.logAdvanceOrder(wanted, details, cash(deposit), place);
  if (!paidAhead) throw new Error('Nothing was paid ahead.');
  return { order: { ...branch, orderId: paidAhead.advanceOrderId ?? '' }, paidAhead };
}

/** The same, and she fetches them for the rest. */
export async function sellCakesAhead(
  own: ReturnType<typeof loadCakeShop>,
  branch: RecordScope & { branchId: string },
  wanted: Wanted,
) {
  const { order, paidAhead } = await orderCakes(own, branch, wanted);
  const taken = await own.verticalPosService.getOrder(order);
  const till = own.createPosCart(branch.businessId);
  if (taken) till.resumeOperationalOrder(taken);
  const place = { ...branch, businessVertical: 'cafe' as const };
  const handedOver = await own.settleCart(till, cash(1000 - wanted.deposit), place);
  if (!handedOver) throw new Error('The cakes are still here.');
  return { order, paidAhead, handedOver };
}

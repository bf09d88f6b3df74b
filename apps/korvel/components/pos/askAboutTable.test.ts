import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { PosDiscount, PosProduct } from '@/apps/korvel/offline/pos/types';
import { saveOpenBill } from '@/apps/korvel/services/orders/bills/openBills';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { billAtTable } from '@/apps/korvel/services/preparation/tablesTaken';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { dialogQueue } from '@/platform/device/dialogs';
import { askAboutTable } from './askAboutTable';

const branch = { businessId: 'shop', branchId: 'main' };
const place = { ...branch, businessVertical: 'resto' as const };
const soup: PosProduct = {
  id: 's',
  productId: 's',
  name: 'Soup',
  price: 200,
  unit: 'pc',
  status: 'available',
};
const off = (amount: number): PosDiscount => ({ type: 'manual', kind: 'fixed', amount });

test.each([
  ['ends at a table that has one', off(50), off(100), /₱100.00 off this order ends/, 350],
  ['goes along to a table that has none', undefined, off(100), /same table\.$/, 300],
  [
    'is that of a card, which is shown at the end',
    undefined,
    { type: 'senior', rate: 20 },
    /card again/,
    400,
  ],
] as const)(
  'whoever adds an order to a table is told what becomes of its discount: it %s',
  async (_, ofTable, ofOrder, said, total) => {
    await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'resto' });
    const cart = createPosCart(branch.businessId);
    const order = (discount: PosDiscount | undefined) => {
      cart.addProduct(soup);
      cart.setServing({ tableLabel: '4' });
      cart.setDiscount(discount);
    };
    order(ofTable);
    await saveOpenBill(cart, place, {});
    order(ofOrder);
    const bill = await billAtTable(branch, cart.view());
    if (!bill) throw new Error('Nobody sits there.');
    const answer = askAboutTable(bill, cart.view());
    expect(dialogQueue.first()?.request.message).toMatch(said);
    dialogQueue.first()?.answer('join');
    expect(await answer).toBe('join');
    await saveOpenBill(cart, place, { joins: bill.id });
    expect(readOrder((await orders.get(branch, bill.id)) as never)).toMatchObject({ total });
  },
);

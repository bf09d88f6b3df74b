import { type Additions, addItems, type NewItem } from '@/apps/korvel/offline/orders/addItems';
import { readOrder, voidIdOf } from '@/apps/korvel/offline/orders/orderState';
import type { Order, OrderLine, OrderPayment } from '@/apps/korvel/offline/orders/records';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { operationalOrderOf } from './operationalOrder';

const empty = { lines: [], sends: [], payments: [], releases: [], turns: [], changes: [], receipts: [] };
const head = {
  id: 'o',
  businessId: 'b',
  branchId: 'm',
  kind: 'bill',
  vertical: 'salon',
  number: '1',
} as const;
const bill: Order = { ...head, ...empty, resetEpoch: 0, createdAt: '', updatedAt: '', deviceId: 'till' };

const service = (id: string, unitPrice: number): NewItem<OrderLine> => ({
  ...{ id, catalogItemId: id, productId: id, name: id, unitPrice, quantity: 1, inventoryPolicy: 'none' },
});
const paid = (id: string, amount: number, ...lineIds: string[]): NewItem<OrderPayment> => ({
  ...{ id, saleId: id, amount, tenders: [], lineIds: lineIds.length > 0 ? lineIds : undefined },
});
const cut = service('cut', 100);

test.each<[string, Additions[], number]>([
  [
    'a cut that two tills were paid for pays for a part of the dye',
    [{ lines: [cut], payments: [paid('1', 100, 'cut'), paid('2', 100, 'cut')] }],
    50,
  ],
  [
    'where more was taken than the dye costs, that goes back first',
    [{ lines: [service('perm', 400)], payments: [paid('1', 400, 'perm'), paid('2', 400, 'perm')] }],
    -250,
  ],
  [
    'a cut that was called off while it was paid does, too',
    [
      {
        lines: [cut],
        payments: [paid('1', 100, 'cut')],
        changes: [{ of: ['cut'], set: { cancelled: true } }],
      },
    ],
    50,
  ],
  [
    'a deposit that has paid for the cut does not',
    [{ lines: [cut], payments: [paid('1', 40), paid('2', 60, 'cut')] }],
    150,
  ],
  [
    'nor does money that went back',
    [
      { lines: [cut], payments: [paid('1', 100, 'cut'), paid('2', 100, 'cut')] },
      { payments: [{ id: voidIdOf('2'), of: '2', amount: -100, tenders: [] }] },
    ],
    150,
  ],
])('%s', (_what, before, due) => {
  const order = [...before, { lines: [service('dye', 150)] }].reduce<Order>(
    (known, step) => addItems(known, step, 'till'),
    bill,
  );
  const cart = createPosCart(bill.businessId);
  cart.resumeOperationalOrder(operationalOrderOf(order));
  expect([cart.view().due, readOrder(order).balance]).toEqual([due, due]);
});

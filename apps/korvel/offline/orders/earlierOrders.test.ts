import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { type EarlierAdvanceOrder, type EarlierBill, orderOf, takeEarlierOrders } from './earlierOrders';
import { readOrder } from './orderState';
import { dueTurns } from './stockTurns';

const place = { businessId: 'b1', branchId: 'main', createdAt: '2026-12-01T02:00:00.000Z' };
const dish = (id: string, status: string, more: object = {}) => ({
  id,
  catalogItemId: id,
  productId: id,
  name: id,
  quantity: 1,
  unitPrice: 100,
  status,
  station: 'kitchen',
  ...more,
});
const bill = (more: Partial<EarlierBill>): EarlierBill => ({
  ...place,
  id: 'bill',
  orderNumber: 'ORD-1',
  vertical: 'resto',
  status: 'sent',
  tableLabel: 'Table 7',
  ...more,
});
const advance: EarlierAdvanceOrder = {
  ...place,
  id: 'cake',
  orderNumber: 'ADV-1',
  businessVertical: 'cafe',
  kitchenOrderId: 'bill',
  total: 100,
  customerId: 'luz',
  customerName: 'Luz',
  readyAt: '2026-12-24T10:00:00+08:00',
  status: 'queued',
  lines: [],
  payments: [{ transactionId: 's1', method: 'cash', amount: 30 }],
};
const sent = { sentRevision: 2 };

test.each([
  [
    'an open bill owes what the guests were told, with its service charge',
    orderOf(
      bill({ lines: [dish('a', 'sent', sent), dish('b', 'cancelled', sent)], subtotal: 100, total: 110 }),
    ),
    { balance: 110, isOpen: true, isInKitchen: true },
  ],
  [
    'a paid bill is closed',
    orderOf(
      bill({
        lines: [dish('a', 'sent', sent)],
        subtotal: 100,
        total: 110,
        transactionId: 's1',
        amountPaid: 110,
      }),
    ),
    { balance: 0, isOpen: false },
  ],
  [
    'what was ordered ahead and its bill in the kitchen are one, less the deposit',
    orderOf(bill({ lines: [dish('a', 'sent', sent)], subtotal: 100, total: 70 }), advance),
    {
      balance: 70,
      paidAhead: 30,
      isOpen: true,
      details: { number: 'ADV-1', tableLabel: 'Table 7', customerName: 'Luz' },
    },
  ],
  [
    'one that was handed over is closed',
    orderOf(bill({ lines: [dish('a', 'sent', sent)], subtotal: 100 }), { ...advance, transactionId: 's2' }),
    { balance: 0, isOpen: false, isHandedOver: true },
  ],
])('%s, and no stock moves again', (_what, order, expected) => {
  expect(readOrder(order)).toMatchObject(expected);
  expect(dueTurns(order)).toEqual([]);
});

test('the tables of before are taken over once, and are gone', async () => {
  const store = jest.fn(async () => undefined);
  await writeTogether(async ({ sql }) => {
    for (const [table, record] of [
      ['operational_orders', bill({ lines: [dish('a', 'sent', sent)] })],
      ['operational_orders', bill({ id: 'other', lines: [dish('b', 'draft')] })],
      ['advance_orders', advance],
    ] as const) {
      await sql.run(`CREATE TABLE IF NOT EXISTS ${table} (value TEXT)`);
      await sql.run(`INSERT INTO ${table} VALUES (?)`, [JSON.stringify(record)]);
    }
    await takeEarlierOrders(sql, store);
    await takeEarlierOrders(sql, store);
  });
  expect(store.mock.calls).toMatchObject([
    [
      [
        { id: 'cake', kind: 'advance' },
        { id: 'other', kind: 'bill' },
      ],
    ],
  ]);
});

import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { DEFAULT_REMINDER_PREFERENCES } from '@/apps/korvel/offline/notifications/notificationStores';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { jobOrderReminders, reservationReminders } from './jobOrderReminders';
import { accountNotices, quotationNotices } from './quotationNotices';

const scope = { businessId: 'shop', branchId: 'main' };
const NOW = '2026-08-20T02:00:00.000Z';
const at = (day: number) => ({ at: `2026-08-${String(day).padStart(2, '0')}T02:00:00.000Z`, deviceId: 'd' });

const pump = {
  catalogItemId: 'pump',
  productId: 'pump',
  name: 'Pump',
  type: 'product',
  quantity: 1,
  unit: 'pcs',
  retailPrice: 1000,
  unitPrice: 900,
  itemKind: 'stock_item',
  inventoryPolicy: 'direct',
  group: 'farm',
};

const order = (more: object): Order =>
  ({
    ...scope,
    id: 'o1',
    number: '',
    kind: 'quotation',
    vertical: 'duvozoz',
    createdAt: at(1).at,
    createdBy: 'nena',
    resetEpoch: 0,
    updatedAt: '',
    deviceId: 'd',
    sends: [],
    payments: [],
    releases: [],
    turns: [],
    receipts: [],
    lines: [
      { id: 'farm', seq: 1, ...at(1), name: 'Farm', type: 'equipment', quantity: 0, unitPrice: 0 },
      { id: 'l1', seq: 2, ...at(1), ...pump },
    ],
    changes: [{ id: 'c1', seq: 3, ...at(1), set: { quotationDate: '2026-08-01', customerName: 'Ana' } }],
    ...more,
  }) as unknown as Order;

test('staff hear what became of a quotation, who pays, and which work is late', async () => {
  jest.useFakeTimers({
    now: new Date(NOW),
    doNotFake: ['nextTick', 'setImmediate', 'setTimeout', 'queueMicrotask'],
  });
  enterWorkplace({ userId: 'nena', role: 'owner', ...scope });
  const details = { quotationDate: '2026-08-01', customerName: 'Ana' };
  const policy = { owedFrom: 'quotation_acceptance', dueDays: 30, stockAt: 'completed' };
  await orders.save([
    order({
      issues: [
        { id: 'i1', seq: 4, ...at(2), number: 'Q-1', revision: 0, details, shares: { l1: 90_000 }, policy },
      ],
      answers: [{ id: 'a1', seq: 5, ...at(3), of: 'i1', kind: 'accepted', name: 'Ana' }],
      sends: [{ id: 's1', seq: 6, ...at(4), kind: 'job', number: 'JO-1', lineIds: ['l1'] }],
    }),
  ]);
  const titles = async (source: typeof quotationNotices) =>
    (await source.list(scope, DEFAULT_REMINDER_PREFERENCES)).map(({ title }) => title).sort();
  expect(await titles(quotationNotices)).toEqual([
    'Job Order generated from quotation',
    'Quotation accepted',
    'Quotation generated',
    'Quotation repriced',
  ]);
  expect(await titles(accountNotices)).toEqual(['Accounts Receivable created']);
  expect(await titles(jobOrderReminders)).toEqual(['Job Order delayed']);
  expect(await titles(reservationReminders)).toEqual([]);
  const held = { id: 'c2', seq: 7, ...at(5), of: ['l1'], set: { held: true as const } };
  const before = await orders.get(scope, 'o1');
  await orders.save(before ? [{ ...before, changes: [...before.changes, held] }] : []);
  // Nobody has looked at the shelf.
  expect(await titles(reservationReminders)).toEqual([]);
  const none = { quantityDelta: 0, counted: 0, countedAt: NOW };
  await recordStock([{ ...scope, productId: 'pump', type: 'stock_count', ...none }]);
  expect(await titles(reservationReminders)).toEqual(['Stock reservation issue']);
});

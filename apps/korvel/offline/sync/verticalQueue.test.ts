import { listsText } from './recordText';
import { emptyVerticalPosCache, normalizeVerticalPosCache } from './verticalDefaults';
import { queueChanges, trimQueue } from './verticalQueue';
import type { VerticalPosCache, VerticalSyncMutation } from './verticalRecords';

const at = '2026-03-02T08:00:00.000Z';
const payload = (lists: Partial<VerticalPosCache>): VerticalPosCache => ({
  ...emptyVerticalPosCache(),
  ...lists,
});

test('only changed and new records are queued, each as it now reads', () => {
  const [kept, served, copied] = [{ id: 'a' }, { id: 'b', status: 'sent' }, { id: 'c', note: 'same' }];
  const before = payload({ orders: [kept, served, copied] });
  const after = payload({
    orders: [{ id: 'new', branchId: 'main' }, kept, { ...served, status: 'served' }, { ...copied }],
    auditEvents: [{ id: 'audit' }],
  });
  const queued = queueChanges('shop', before, after, at);
  expect(queued.map((entry) => [entry.entityType, entry.entityId, entry.branchId, entry.payload])).toEqual([
    ['operational_order', 'new', 'main', { id: 'new', branchId: 'main' }],
    ['operational_order', 'b', undefined, { id: 'b', status: 'served' }],
  ]);
  expect(queued[1]).toMatchObject({
    idempotencyKey: `shop:operational_order:b:${at}`,
    operation: 'upsert',
    status: 'pending',
    attempts: 0,
    createdAt: at,
  });
});

test('removed records queue nothing', () => {
  expect(queueChanges('shop', payload({ parties: [{ id: 'p' }] }), payload({}), at)).toEqual([]);
});

test.each([
  ['inventoryPolicies', { businessId: 'shop', branchId: 'main' }, 'shop:main', {}],
  ['inventoryCostStates', { productId: 'rice' }, 'rice:base', {}],
  ['inventoryCostStates', { productId: 'rice', variantId: '5kg' }, 'rice:5kg', {}],
  ['capabilityGrants', { role: 'cashier' }, 'cashier', { businessId: 'shop' }],
  ['retentionPolicies', { businessId: 'shop', days: 30 }, 'shop', {}],
] as const)('%s travel under their composed identity', (list, record, identity, added) => {
  const after = payload({ [list]: [record] });
  expect(queueChanges('shop', payload({}), after, at)).toMatchObject([
    { entityId: identity, payload: { ...record, ...added, id: identity } },
  ]);
  expect(after[list][0]).toBe(record);
});

test('a full queue gives up replaced changes, never the only one of a record', () => {
  const entry = (id: number, entityId: string) =>
    ({ id: String(id), entityType: 'menu_item', entityId }) as VerticalSyncMutation;
  const changes = Array.from({ length: 5000 }, (_, index) => entry(index + 1, 'changed often'));
  expect(trimQueue(changes)).toHaveLength(5000);
  expect(trimQueue([entry(0, 'changed once'), ...changes]).map(({ id }) => id)).toEqual(['0', '5000']);
  const singles = Array.from({ length: 5001 }, (_, index) => entry(index, `item ${index}`));
  expect(trimQueue(singles)).toHaveLength(5001);
});

test.each([
  [{ balanceDue: 0, amountPaid: 50 }, 'paid'],
  [{ balanceDue: 20, amountPaid: 30 }, 'partial'],
  [{ balanceDue: 0, amountPaid: 0 }, 'unpaid'],
])('an order without a payment status: %j is %s', (order, paymentStatus) => {
  expect(normalizeVerticalPosCache({ orders: [order] }).orders[0]).toMatchObject({ paymentStatus });
});

test.each([
  [{ status: 'cancelled', lines: [{ status: 'ready' }] }, 'cancelled'],
  [{ lines: [{ status: 'served' }, { status: 'cancelled' }] }, 'served'],
  [{ lines: [] }, 'served'],
  [{ lines: [{ status: 'sent' }, { status: 'ready' }] }, 'ready'],
  [{ lines: [{ status: 'sent' }, { status: 'preparing' }] }, 'preparing'],
  [{ lines: [{ status: 'sent' }, { status: 'draft' }] }, 'queued'],
  [{ lines: [{ status: 'draft' }] }, 'not_sent'],
])('an order without a serving status: %j is %s', (order, servingStatus) => {
  expect(normalizeVerticalPosCache({ orders: [order] }).orders[0]).toMatchObject({ servingStatus });
});

test('records of earlier versions are completed, complete ones stay the same objects, unknown fields stay', () => {
  const complete = { id: 'o', paymentStatus: 'paid', servingStatus: 'served' };
  const normalized = normalizeVerticalPosCache({
    orders: [complete],
    recipes: [{ id: 'r', active: true }],
    unitConversions: [{ id: 'u', toUnit: 'ml', createdAt: at }],
    prepTickets: [{ id: 't' }],
    foodOrderSequence: 12,
  });
  expect(normalized.orders[0]).toBe(complete);
  expect(normalized).toMatchObject({
    version: 1,
    recipes: [{ status: 'active' }],
    unitConversions: [{ dimensionalType: 'volume', effectiveFrom: at, precision: 3 }],
    prepTickets: [{ recalledLineIds: [] }],
    laundryOrders: [],
    foodOrderSequence: 12,
  });
});

test('the stored text is plain JSON, also after one record has changed', () => {
  const first = payload({ orders: [{ id: 'a', note: undefined }, { id: 'b' }], foodOrderSequence: 3 });
  const second = { ...first, orders: [first.orders[0] ?? {}, { id: 'b', note: 'no "ice"' }] };
  for (const value of [first, second]) expect(listsText(value)).toBe(JSON.stringify(value));
});

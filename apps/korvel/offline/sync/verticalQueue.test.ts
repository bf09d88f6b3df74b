/*
 * Checks how two payloads are compared into upload entries, how a long queue is trimmed, how older
 * payloads are completed and what text is stored. The comparison gives one upsert for each new or
 * different record, stamped with the time passed in. Its base is the record as it was before the
 * earliest change still waiting.
 */
import { listsText } from './recordText';
import { emptyVerticalPosCache, normalizeVerticalPosCache } from './verticalDefaults';
import { queueChanges, trimQueue } from './verticalQueue';
import type { VerticalPosCache, VerticalSyncMutation } from './verticalRecords';

const at = '2026-03-02T08:00:00.000Z';
/**
 * Lays a few lists over an empty payload, so a test names just the lists it is about.
 */
const payload = (lists: Partial<VerticalPosCache>): VerticalPosCache => ({
  ...emptyVerticalPosCache(),
  ...lists,
});

test('only changed and new records are queued, each as it now reads', () => {
  // The first record stays the same object and the third becomes an equal copy; neither may be
  // queued, so a new object alone is no change.
  const [kept, served, copied] = [{ id: 'a' }, { id: 'b', status: 'sent' }, { id: 'c', note: 'same' }];
  const before = payload({ laundryOrders: [kept, served, copied] });
  const after = payload({
    laundryOrders: [{ id: 'new', branchId: 'main' }, kept, { ...served, status: 'served' }, { ...copied }],
    auditEvents: [{ id: 'audit' }],
  });
  const queued = queueChanges('shop', before, after, at);
  expect(queued.map((entry) => [entry.entityType, entry.entityId, entry.branchId, entry.payload])).toEqual([
    ['laundry_order', 'new', 'main', { id: 'new', branchId: 'main' }],
    ['laundry_order', 'b', undefined, { id: 'b', status: 'served' }],
  ]);
  // The base is the record before the change, with status 'sent', next to a payload that says
  // 'served'.
  expect(queued[1]).toMatchObject({
    idempotencyKey: `shop:laundry_order:b:${at}`,
    operation: 'upsert',
    status: 'pending',
    attempts: 0,
    createdAt: at,
    base: served,
  });
  // The cloud knows nothing of the change that still waits.
  const again = payload({ ...after, laundryOrders: [{ ...served, status: 'paid' }], syncQueue: queued });
  // The record went from 'sent' to 'served' to 'paid'. With the first step still queued, the
  // second must also name 'sent' as its base.
  expect(queueChanges('shop', { ...after, syncQueue: queued }, again, at)).toMatchObject([{ base: served }]);
});

test('removed records queue nothing', () => {
  // A missing record is not taken for a deletion; a service that deletes appends that entry to the
  // queue itself.
  expect(queueChanges('shop', payload({ parties: [{ id: 'p' }] }), payload({}), at)).toEqual([]);
});

// These records have no id, so one is composed from their fields. A cost state without a variant
// takes 'base' as its second part, giving 'rice:base', and a grant without a business gets the one
// being updated.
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
  // The list must still hold the object it was given, not the completed one that travels.
  expect(after[list][0]).toBe(record);
});

test('a full queue gives up replaced changes, never the only one of a record', () => {
  // Type and entity id tell which record an entry changes, and the id tells the entries apart;
  // trimming gets no more than that.
  const entry = (id: number, entityId: string) =>
    ({ id: String(id), entityType: 'menu_item', entityId }) as VerticalSyncMutation;
  const changes = Array.from({ length: 5000 }, (_, index) => entry(index + 1, 'changed often'));
  // With 5000 entries nothing is given up, although all but the last have been replaced.
  expect(trimQueue(changes)).toHaveLength(5000);
  // One more entry starts the trimming: changes 1 to 4999 are replaced by 5000 and go, while 0
  // stays as the only change of its record.
  expect(trimQueue([entry(0, 'changed once'), ...changes]).map(({ id }) => id)).toEqual(['0', '5000']);
  const singles = Array.from({ length: 5001 }, (_, index) => entry(index, `item ${index}`));
  // Here no entry has been replaced, so the queue may grow past 5000 rather than lose a change.
  expect(trimQueue(singles)).toHaveLength(5001);
});

test('records of earlier versions are completed, complete ones stay the same objects, unknown fields stay', () => {
  const complete = { id: 'r2', status: 'active' };
  const normalized = normalizeVerticalPosCache({
    recipes: [{ id: 'r', active: true }, complete],
    unitConversions: [{ id: 'u', toUnit: 'ml', createdAt: at }],
    later: 12,
  });
  // Compared by identity, because an equal copy would look like a changed record to a comparison
  // by reference.
  expect(normalized.recipes[1]).toBe(complete);
  // The flag gives the status 'active', 'ml' gives 'volume', the creation time fills
  // effectiveFrom, and precision falls back to 3.
  expect(normalized).toMatchObject({
    version: 1,
    recipes: [{ status: 'active' }, complete],
    unitConversions: [{ dimensionalType: 'volume', effectiveFrom: at, precision: 3 }],
    laundryOrders: [],
    later: 12,
  });
});

test('the stored text is plain JSON, also after one record has changed', () => {
  // JSON leaves out a field that is undefined, so the stored text must do the same.
  const first = payload({ laundryOrders: [{ id: 'a', note: undefined }, { id: 'b' }] });
  // The first record is shared by both payloads and the second is replaced, so text kept from the
  // first call may serve only for the former. The quotes in the note check the escaping.
  const second = { ...first, laundryOrders: [first.laundryOrders[0] ?? {}, { id: 'b', note: 'no "ice"' }] };
  for (const value of [first, second]) expect(listsText(value)).toBe(JSON.stringify(value));
});

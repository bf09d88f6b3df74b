/*
 * Checks what pulled rows become for the paged copies: the table, the record and the index fields
 * used for sorting, grouping and searching. The first test sends one upsert of each projected kind
 * and expects one batch with one change; the second mixes a deletion with rows that must be
 * dropped.
 */
import type { PulledVerticalRow } from './mergeVerticalRows';
import { projectVerticalRows } from './verticalProjections';
import type { VerticalRecord } from './verticalRecords';

/**
 * The rows share one change time, so sorting by it leaves them in the order given.
 */
const row = (entityType: string, payload: VerticalRecord, operation = 'upsert'): PulledVerticalRow => ({
  id: '1',
  entityType,
  entityId: String(payload.id),
  operation,
  payload,
  changedAt: '2026-03-02T08:00:00Z',
});
/**
 * Written with milliseconds, unlike the changedAt of the row, so a matching sortAt must have come
 * from the record.
 */
const at = '2026-03-02T08:00:00.000Z';

// The double space in 'L-1 Ben  Wash Fold' is the place of the missing phone number. The laundry
// service names no branch and is grouped under the branch of the pull, 'main'. The recipe sorts by
// effectiveFrom, which goes before createdAt.
test.each([
  [
    'fitness_entitlement',
    {
      customerId: 'c1',
      kind: 'pass',
      status: 'active',
      customerName: 'Ana',
      planName: 'Gold',
      updatedAt: at,
    },
    'korvel_fitness_entitlements',
    { sortAt: at, groupId: 'c1', kind: 'pass', status: 'active', searchText: 'Ana c1 Gold' },
  ],
  [
    'laundry_service',
    { name: 'Wash', category: 'basic', pricingUnit: 'kg', active: true, updatedAt: at },
    'laundry_services',
    { sortAt: at, groupId: 'main', kind: 'basic', status: 'active', searchText: 'Wash basic kg' },
  ],
  [
    'laundry_order',
    {
      ticketNumber: 'L-1',
      customerName: 'Ben',
      services: [{ name: 'Wash' }, { name: 'Fold' }],
      updatedAt: at,
    },
    'laundry_orders',
    { sortAt: at, searchText: 'L-1 Ben  Wash Fold' },
  ],
  [
    'menu_item',
    { categoryName: 'Drinks', productId: 'p1', active: false, updatedAt: at },
    'menu_items',
    { groupId: 'Drinks', kind: 'menu_item', status: 'inactive', searchText: 'Drinks p1' },
  ],
  [
    'recipe',
    { menuProductId: 'p1', sizeLabel: 'L', status: 'active', effectiveFrom: at, createdAt: 'earlier' },
    'recipes',
    { sortAt: at, groupId: 'p1', kind: 'L', status: 'active', searchText: 'p1 L' },
  ],
  [
    'modifier_group',
    { name: 'Sugar', sortOrder: 7, active: true },
    'modifier_groups',
    { sortAt: '0000000007', searchText: 'Sugar' },
  ],
])('a pulled %s can be paged', (type, fields, table, index) => {
  const record = { id: 'r1', ...fields };
  // A partial match, because the updatedAt of a modifier group is the moment of the run and cannot
  // be written down here.
  expect(projectVerticalRows('shop', 'main', [row(type, record)])).toMatchObject([
    { scope: { businessId: 'shop', branchId: 'main' }, changes: [{ table, entityId: 'r1', record, index }] },
  ]);
});

test('deletions delete; records of other branches and of other kinds leave no row', () => {
  // The deletion names no branch and so counts for 'main'; the second row belongs to another
  // branch, and the third has no projection.
  const rows = [
    row('menu_item', { id: 'gone' }, 'delete'),
    row('menu_item', { id: 'theirs', branchId: 'another' }),
    row('operational_order', { id: 'order' }),
  ];
  expect(projectVerticalRows('shop', 'main', rows)).toMatchObject([
    { changes: [{ table: 'menu_items', entityId: 'gone', deleted: true }] },
  ]);
});

import { addItems } from '@/apps/korvel/offline/orders/addItems';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order, OrderLine } from '@/apps/korvel/offline/orders/types';
import type { NewItem } from '@/apps/korvel/offline/store/addToLists';
import { linesToAdd, type WantedLines } from './orderLines';

const dish = (id: string | undefined, quantity = 1, more: Partial<OrderLine> = {}): NewItem<OrderLine> => ({
  id,
  catalogItemId: 'lomi',
  productId: 'lomi',
  name: 'Lomi',
  unitPrice: 100,
  quantity,
  ...more,
});
const empty = { lines: [], sends: [], payments: [], releases: [], turns: [], changes: [], receipts: [] };
const head = {
  id: 'o',
  businessId: 'b',
  branchId: 'm',
  kind: 'bill',
  vertical: 'resto',
  number: '1',
} as const;
const bill: Order = { ...head, ...empty, resetEpoch: 0, createdAt: '', updatedAt: '', deviceId: 'till' };
/** An order of three dishes, two of which the kitchen has. */
const known = addItems(
  bill,
  { lines: [dish('a', 2), dish('b')], sends: [{ kind: 'send', lineIds: ['a'] }] },
  'till',
);

const after = (wanted: WantedLines) => {
  const order = addItems(known, linesToAdd(known, wanted), 'till');
  return readOrder(order).standing.map(({ line, kitchen }) => [line.quantity, line.unitPrice, kitchen]);
};

test.each<[string, WantedLines, unknown[][]]>([
  [
    'the same cart adds nothing',
    { lines: [dish('a', 2), dish('b')] },
    [
      [2, 100, 'queued'],
      [1, 100, undefined],
    ],
  ],
  [
    'a dish that the kitchen has gets another price, and is not cooked again',
    { lines: [dish('a', 2, { unitPrice: 80 }), dish('b', 3)] },
    [
      [2, 80, 'queued'],
      [3, 100, undefined],
    ],
  ],
  [
    'what was taken off here is gone, but for what the kitchen has',
    { lines: [], seen: ['a', 'b'] },
    [[2, 100, 'queued']],
  ],
  [
    'what another till has added stays',
    { lines: [dish('a', 2)], seen: ['a'] },
    [
      [2, 100, 'queued'],
      [1, 100, undefined],
    ],
  ],
  [
    'lines of one item without names are taken off what was ordered, one after another',
    { lines: [dish(undefined, 2), dish(undefined, 2)] },
    [
      [2, 100, 'queued'],
      [1, 100, undefined],
      [1, 100, undefined],
    ],
  ],
  [
    'a change that the guests want cooks some more, and nothing anew that only lacks what later lines have',
    { lines: [dish('a', 3, { unit: 'pc', baseUnitQuantity: 1 }), dish('b')], replacesSent: true },
    [
      [2, 100, 'queued'],
      [1, 100, undefined],
      [1, 100, undefined],
    ],
  ],
  [
    'fewer of a dish are cooked in its place',
    { lines: [dish('a', 1)], seen: ['a', 'b'], replacesSent: true },
    [[1, 100, undefined]],
  ],
])('%s', (_what, wanted, expected) => {
  expect(after(wanted)).toEqual(expected);
});

const supplies = (quantity: number) => [{ productId: 'gloves', quantity }];
test.each<[string, Partial<OrderLine>, Partial<OrderLine>, number]>([
  ['a service takes the supplies that were entered since', {}, { uses: supplies(2) }, 1],
  ['a till that has yet to hear of its supplies leaves them', { uses: supplies(2) }, {}, 0],
  [
    'a dish is made as it was ordered, whatever its recipe is by now',
    { station: 'kitchen', uses: supplies(2) },
    { station: 'kitchen', uses: supplies(3) },
    0,
  ],
])('%s', (_what, before, now, written) => {
  const order = addItems(bill, { lines: [dish('a', 1, before)] }, 'till');
  expect(linesToAdd(order, { lines: [dish('a', 1, now)] }).lines).toHaveLength(written);
});

test('fewer than were ordered is refused: a dish is called off with a reason', () => {
  expect(() => linesToAdd(known, { lines: [dish(undefined, 2)] })).toThrow('Lomi was already sent.');
});

test('fewer of what is ready are refused: they would be cooked again', () => {
  const ready = addItems(known, { changes: [{ of: ['a'], set: { kitchen: 'ready' } }] }, 'till');
  expect(() => linesToAdd(ready, { lines: [dish('a', 1)], replacesSent: true })).toThrow(
    'Lomi is ready already',
  );
});

test('goods that left while somebody else made them fewer are owed as they left', () => {
  const handedOut = addItems(known, { releases: [{ id: 'r', quantities: { b: 1 } }] }, 'till');
  const order = addItems(handedOut, { lines: [dish('c', 0.5, { place: 'b' })] }, 'phone');
  expect(readOrder(order)).toMatchObject({ total: 300, standing: [{}, { line: { id: 'b' }, released: 1 }] });
});

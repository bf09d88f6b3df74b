import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { addProductToCart, setLineQuantity } from './cartLines';
import { chooseModifier, chosenModifiers, unansweredGroup, usualChoices, withModifiers } from './modifiers';

const option = (id: string, priceDelta = 0) => ({ id, name: id, priceDelta });
const group = { businessId: 'kape', updatedAt: '' };
const size: ModifierGroup = {
  ...group,
  id: 'size',
  name: 'Size',
  selection: 'single',
  required: true,
  options: [option('regular'), option('large', 20)],
};
const milk: ModifierGroup = { ...size, id: 'milk', required: false, options: [option('oat', 30)] };
const extras: ModifierGroup = {
  ...milk,
  id: 'extras',
  selection: 'multiple',
  maxSelections: 2,
  options: [option('shot', 25), option('syrup', 15), option('no ice')],
};
const groups = [size, milk, extras];

test.each([
  ['a required answer is given already', [], ['regular']],
  [
    'one answer takes the place of the other and cannot be taken back',
    [
      [size, 'large'],
      [size, 'large'],
    ],
    ['large'],
  ],
  [
    'what is optional can be taken back',
    [
      [milk, 'oat'],
      [milk, 'oat'],
    ],
    ['regular'],
  ],
  [
    'no more than the most',
    [
      [extras, 'no ice'],
      [extras, 'shot'],
      [extras, 'syrup'],
    ],
    ['regular', 'shot', 'no ice'],
  ],
] as Array<[string, Array<[ModifierGroup, string]>, string[]]>)('%s', (_, presses, chosen) => {
  const choices = presses.reduce((before, [of, id]) => chooseModifier(before, of, id), usualChoices(groups));
  expect(unansweredGroup(groups, choices)).toBeUndefined();
  expect(chosenModifiers(groups, choices).map(({ id }) => id)).toEqual(chosen);
});

test('what was chosen is paid with each piece, also at the wholesale price', () => {
  const latte: PosProduct = {
    id: 'latte',
    productId: 'latte',
    name: 'Latte',
    price: 100,
    wholesalePrice: 90,
    wholesaleMinQuantity: 10,
    status: 'available',
    unit: 'cup',
  };
  const large = withModifiers(latte, chosenModifiers([size], { size: ['large'] }));
  const cart = addProductToCart([], large, true);
  const [line] = cart;
  const key = line ? posCartLineKey(line) : '';
  expect([cart, setLineQuantity(cart, key, 10)].map(([each]) => each?.price)).toEqual([120, 110]);
  // The next guest's plain one is not a large one.
  expect(addProductToCart(cart, latte, true)).toHaveLength(2);
});

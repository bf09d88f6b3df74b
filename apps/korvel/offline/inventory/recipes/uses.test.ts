import type { UnitFact } from '@/apps/korvel/offline/inventory/unitRules';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { ModifierRecipeDelta, RecipeComponent } from './types';
import { costOfLine, takenBy, usesOfDish } from './uses';

const part = (ingredientProductId: string, quantity: number, unit: string, more: object = {}) =>
  ({ id: '', ingredientProductId, ingredientName: '', quantity, unit, ...more }) as RecipeComponent &
    ModifierRecipeDelta;
const bag: UnitFact = { fromUnit: 'bag', toUnit: 'g', multiplier: 1000 };
const stocked: Record<string, { unit: string; facts: UnitFact[]; unitCost?: number }> = {
  beans: { unit: 'bag', facts: [bag], unitCost: 600 },
  milk: { unit: 'L', facts: [], unitCost: 90 },
  oat: { unit: 'L', facts: [], unitCost: 200 },
  egg: { unit: 'pcs', facts: [], unitCost: 8 },
  syrup: { unit: 'bottle', facts: [] },
};
const stock = ({ productId }: { productId: string }) => stocked[productId] ?? { unit: '', facts: [] };
const quantities = (
  choices: ModifierRecipeDelta[],
  components = [part('beans', 72, 'g', { wastagePercent: 5 }), part('milk', 0.8, 'l')],
) =>
  Object.fromEntries(
    usesOfDish({ yieldQuantity: 4, components }, choices, stock).map(({ productId, quantity }) => [
      productId,
      Number(quantity.toFixed(9)),
    ]),
  );

test.each<[string, ModifierRecipeDelta[], Record<string, number>]>([
  ['as the recipe says, in the unit of the stock', [], { beans: 0.0189, milk: 0.2 }],
  [
    'what a guest adds is of one cup',
    [part('egg', 1, 'pc', { operation: 'add' })],
    { beans: 0.0189, milk: 0.2, egg: 1 },
  ],
  [
    'more of what is in it is spilled alike',
    [part('beans', 18, 'g', { operation: 'add' })],
    { beans: 0.0378, milk: 0.2 },
  ],
  [
    'other milk in place of it',
    [part('oat', 200, 'ml', { operation: 'replace', replacesIngredientProductId: 'milk' })],
    { beans: 0.0189, oat: 0.2 },
  ],
  [
    'without what is in it, and without what is not',
    [part('milk', 1, 'l', { operation: 'remove' }), part('egg', 1, 'pc', { operation: 'remove' })],
    { beans: 0.0189 },
  ],
  [
    'nobody has said how much is in a bottle',
    [part('syrup', 10, 'ml', { operation: 'add' })],
    { beans: 0.0189, milk: 0.2 },
  ],
])('%s', (_what, choices, expected) => {
  expect(quantities(choices)).toEqual(expected);
});

const line = (more: Partial<TransactionItem>) => ({ productId: 'latte', qty: 3, ...more }) as TransactionItem;
test('a line says what it took and what that cost, whatever was sold', () => {
  const uses = [{ productId: 'milk', quantity: 1 / 3, unitCost: 90 }];
  const latte = line({ inventoryPolicy: 'recipe', uses });
  expect([takenBy(latte), costOfLine(latte)]).toEqual([[{ ...uses[0], quantity: 1 }], 90]);
  const nails = line({ baseQuantity: 36, unitCost: 0.5 });
  expect([takenBy(nails), costOfLine(nails)]).toEqual([
    [{ productId: 'latte', quantity: 36, unitCost: 0.5 }],
    18,
  ]);
  // This line pays an order, which took the goods.
  const ordered = line({ inventoryPolicy: 'recipe', unitCost: 30 });
  expect([takenBy(ordered), costOfLine(ordered)]).toEqual([[], 90]);
  expect(costOfLine(line({ inventoryPolicy: 'none' }))).toBeUndefined();
});

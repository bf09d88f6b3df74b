import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/records';
import { unitConversions } from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { TransactionItem } from '@/apps/korvel/offline/sales/records';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import { transactionService } from '@/apps/korvel/services/sales/transactionService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { activateRecipeVersion, createRecipeVersion, listRecipes, saveUnitConversion } from './recipeService';

const scope = { businessId: 'shop', branchId: 'main' };
const session: KorvelSession = { ...scope, userId: 'nena', role: 'owner' };
const goods = (id: string, unit: string) => ({ ...scope, id, name: id, unit }) as CatalogProduct;
const part = (ingredientProductId: string, quantity: number, unit: string) => ({
  ingredientProductId,
  ingredientName: ingredientProductId,
  quantity,
  unit,
});
const latte = { ...scope, menuProductId: 'latte' };
const left = async () =>
  (await levelsOf(scope, [{ productId: 'beans' }, { productId: 'milk' }])).map(({ quantity }) => quantity);

beforeEach(async () => {
  await enterWorkplace(session);
  await products.save([goods('beans', 'bag'), goods('milk', 'L'), goods('latte', 'cup')]);
});

const sell = (qty: number, modifiers: TransactionItem['modifiers'] = []) => {
  const line = { productId: 'latte', catalogItemId: 'latte', name: 'Latte', price: 100, qty, modifiers };
  return transactionService.settleLocal({
    ...scope,
    sessionContext: session,
    items: [{ ...line, inventoryPolicy: 'recipe' }],
    payments: [{ method: 'cash', amount: 100 * qty }],
    subtotal: 100 * qty,
    discountTotal: 0,
    taxTotal: 0,
    total: 100 * qty,
    tenderContext: { settlementKey: `${qty}`, online: false },
  });
};

test('a dish takes its ingredients as it was made, and a void gives back just those', async () => {
  await expect(createRecipeVersion({ ...latte, components: [part('beans', 18, 'g')] })).rejects.toThrow(
    'No unit conversion is configured for g.',
  );
  await saveUnitConversion({ ...scope, itemId: 'beans', fromUnit: 'bag', toUnit: 'g', multiplier: 250 });
  // A pack size that was mistyped.
  await saveUnitConversion({ ...scope, itemId: 'beans', fromUnit: 'Bag ', toUnit: 'g', multiplier: 1000 });
  expect(await unitConversions.count(scope)).toBe(1);
  const first = await createRecipeVersion({
    ...latte,
    components: [part('beans', 18, 'g'), part('milk', 200, 'ml')],
  });
  await recordStock([
    { ...scope, productId: 'beans', type: 'purchase', quantityDelta: 2, unitCost: 600 },
    { ...scope, productId: 'milk', type: 'purchase', quantityDelta: 5, unitCost: 90 },
  ]);

  const shot = { id: 'shot', name: 'Extra shot', priceDelta: 0 };
  const recipeDeltas = [{ ...part('beans', 18, 'g'), id: 'more', operation: 'add' as const }];
  const { transaction: sale } = await sell(2, [{ ...shot, recipeDeltas }]);
  expect(await left()).toEqual([1.928, 4.6]);
  expect(sale.items[0]).toMatchObject({ recipeId: first.id, unitCost: 39.6 });

  await createRecipeVersion({ ...latte, components: [part('milk', 300, 'ml')] });
  await sell(1);
  expect(await left()).toEqual([1.928, 4.3]);
  await voidSale(sale, 'Spilled', 'Manager PIN');
  expect(await left()).toEqual([2, 4.7]);

  await activateRecipeVersion({ ...scope, recipeId: first.id });
  expect((await listRecipes(scope, 'latte')).map(({ version, status }) => [version, status])).toEqual([
    [2, 'archived'],
    [1, 'active'],
  ]);
});

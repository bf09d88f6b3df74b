import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import { servingsOf } from '@/apps/korvel/offline/inventory/recipes/dishUses';
import { unitConversions } from '@/apps/korvel/offline/inventory/recipes/recipeRecords';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { TransactionItem } from '@/apps/korvel/offline/sales/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createMenuConfiguration } from '@/apps/korvel/services/kitchen/menuService';
import { saveOpenBill } from '@/apps/korvel/services/orders/bills/openBills';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { findOpenOrders } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { activateRecipeVersion, createRecipeVersion, listRecipes, saveUnitConversion } from './recipeService';

const scope = { businessId: 'shop', branchId: 'main' };
const session: KorvelSession = { ...scope, userId: 'nena', role: 'owner' };
const plain = { categoryId: '', itemKind: 'stock_item', inventoryPolicy: 'direct', status: 'active' };
const goods = (id: string, unit: string) => ({ ...scope, ...plain, id, name: id, unit }) as CatalogProduct;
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
  return settleLocal({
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
  await voidSale(sale, 'Spilled', approvedBy('Manager PIN'));
  expect(await left()).toEqual([2, 4.7]);

  await activateRecipeVersion({ ...scope, recipeId: first.id });
  expect((await listRecipes(scope, 'latte')).map(({ version, status }) => [version, status])).toEqual([
    [2, 'archived'],
    [1, 'active'],
  ]);
});

test('what a table orders is taken when the kitchen gets it, and not again when it is paid', async () => {
  await createRecipeVersion({ ...latte, components: [part('milk', 200, 'ml')] });
  await recordStock([{ ...scope, productId: 'milk', type: 'purchase', quantityDelta: 5, unitCost: 90 }]);
  const place = { ...scope, businessVertical: 'cafe' as const };
  const cart = createPosCart(scope.businessId);
  const dish = {
    itemKind: 'menu_item',
    inventoryPolicy: 'recipe',
    status: 'available',
    unit: 'cup',
  } as const;
  cart.addProduct({ ...dish, id: 'latte', productId: 'latte', name: 'Latte', price: 100 });
  await saveOpenBill(cart, place, { paymentFlow: 'pay_on_bill_out', sends: true });
  expect(await left()).toEqual([0, 4.8]);
  await createRecipeVersion({ ...latte, components: [part('milk', 1, 'l')] });
  const [bill] = (await findOpenOrders(scope)).map(operationalOrderOf);
  if (bill) cart.resumeOperationalOrder(bill);
  const sale = await settleCart(cart, { payments: [{ method: 'cash', amount: 100 }], tendered: 100 }, place);
  expect(await left()).toEqual([0, 4.8]);
  expect(sale?.items[0]).not.toHaveProperty('uses');
  if (sale) await voidSale(sale, 'Wrong item', approvedBy('Manager PIN'));
  expect(await left()).toEqual([0, 5]);
});

test('how many can be made follows the stock, the recipe and the units, and nobody counts what was never there', async () => {
  const left = async (...dishes: string[]) =>
    Object.fromEntries(
      [...(await servingsOf(scope, dishes))].map(([dish, servings]) => [dish, servings.left]),
    );
  const kg = { ...scope, itemId: 'beans', fromUnit: 'bag', toUnit: 'g' };
  await saveUnitConversion({ ...kg, multiplier: 1000 });
  await createRecipeVersion({
    ...latte,
    yieldQuantity: 2,
    components: [part('beans', 40, 'g'), part('milk', 0.5, 'l')],
  });
  expect(await left('latte', 'tea')).toEqual({ latte: undefined });

  const receive = (productId: string, quantityDelta: number) =>
    recordStock([{ ...scope, productId, type: 'purchase', quantityDelta }]);
  await receive('beans', 1);
  await receive('milk', 2);
  expect(await left('latte')).toEqual({ latte: 8 });
  await saveUnitConversion({ ...kg, multiplier: 100 });
  expect(await left('latte')).toEqual({ latte: 5 });
  // A device hears of the recipe before it hears of the milk.
  await products.remove(scope, ['milk']);
  expect(await left('latte')).toEqual({ latte: 5 });
  // The stock is counted in another unit from now on.
  await products.save([goods('milk', 'ml')]);
  expect(await left('latte')).toEqual({ latte: 0 });

  await createRecipeVersion({ ...latte, components: [part('beans', 10, 'g')], effectiveFrom: '2999-01-01' });
  expect(await left('latte')).toEqual({ latte: 0 });
  await createRecipeVersion({ ...latte, components: [part('beans', 10, 'g')] });
  expect(await left('latte')).toEqual({ latte: 10 });

  // Made ahead: there is what was made.
  await createMenuConfiguration({ ...scope, productId: 'latte', preparationMode: 'batch_prepared' });
  expect(await left('latte')).toEqual({ latte: 0 });
  await receive('latte', 3);
  expect(await left('latte')).toEqual({ latte: 3 });
  await sell(1);
  expect(await left('latte')).toEqual({ latte: 2 });
});

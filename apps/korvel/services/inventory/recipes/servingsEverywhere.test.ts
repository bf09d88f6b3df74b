/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { openTestBusiness, type TestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/recipes/dishUses') as typeof import('@/apps/korvel/offline/inventory/recipes/dishUses')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
  ...(require('@/apps/korvel/services/kitchen/cookAhead') as typeof import('@/apps/korvel/services/kitchen/cookAhead')),
  ...(require('./recipeService') as typeof import('./recipeService')),
});

let business: TestBusiness<ReturnType<typeof load>>;
beforeAll(async () => {
  business = await openTestBusiness({ load, vertical: 'cafe' });
});
afterAll(() => business?.end());

test('the shop’s link offers as many of a dish as the till has', async () => {
  const { businessId, branchId, userId } = business.session;
  const scope = { businessId, branchId };
  const { own } = await business.openTill();

  const goods = async (name: string, unit: string, more = {}) => {
    const id = randomUUID();
    const made = { ...scope, id, name, unit, categoryId: '', sellingPrice: 90, createdBy: userId, ...more };
    await own.createProduct(made);
    return id;
  };
  const stock = async (name: string, unit: string, quantityDelta: number) => {
    const productId = await goods(name, unit);
    await own.recordStock([{ ...scope, productId, type: 'opening_stock', quantityDelta }]);
    return productId;
  };
  const dish = (name: string) => goods(name, 'serving', { itemKind: 'menu_item', inventoryPolicy: 'recipe' });
  const part = (ingredientProductId: string, quantity: number, unit: string, more = {}) => ({
    ingredientProductId,
    ingredientName: '',
    quantity,
    unit,
    ...more,
  });
  const make = (menuProductId: string, components: Array<ReturnType<typeof part>>, more = {}) =>
    own.createRecipeVersion({ ...scope, menuProductId, components, ...more });

  const patty = await stock('Patty', 'pc', 11);
  const cheese = await stock('Cheese', 'pack', 2);
  const sauce = await stock('Sauce', 'l', 1);
  const buns = await stock('Buns', 'pc', 1);
  const salt = await goods('Salt', 'kg');
  await own.recordStock([{ ...scope, productId: buns, type: 'sale', quantityDelta: -3 }]);
  await own.saveUnitConversion({
    ...scope,
    itemId: cheese,
    fromUnit: 'pack',
    toUnit: 'slice',
    multiplier: 12,
  });

  const burger = await dish('Burger');
  const [double, small] = [randomUUID(), randomUUID()];
  for (const [id, name] of [
    [double, 'Double'],
    [small, 'Small'],
  ] as const) {
    await own.createVariant({ ...scope, id, productId: burger, name, sellingPrice: 120, createdBy: userId });
  }
  await make(burger, [part(patty, 3, 'pc')]);
  await make(burger, [part(patty, 1, 'pc'), part(cheese, 5, 'slice'), part(salt, 2, 'g')]);
  await make(burger, [part(patty, 2, 'pc')], { menuVariantId: double, sizeLabel: 'Double' });
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString();
  await make(burger, [part(patty, 9, 'pc')], { effectiveFrom: tomorrow });
  const tray = await dish('Tray');
  await make(tray, [part(sauce, 300, 'ml', { wastagePercent: 10 })], { yieldQuantity: 4 });
  const toast = await dish('Toast');
  await make(toast, [part(buns, 1, 'pc')]);
  const free = await dish('Salt water');
  await make(free, [part(salt, 1, 'g')]);
  const stew = await dish('Stew');
  await make(stew, [part(sauce, 100, 'ml')]);
  await own.cookAhead({ ...scope, menuProductId: stew, menuName: 'Stew', plannedYield: 5 });

  const sold: Array<[name: string, product: string, size: string | null, left: number | undefined]> = [
    ['two packs of cheese', burger, null, 4],
    ['a size with a recipe of its own', burger, double, 5],
    ['a size made like the others', burger, small, 4],
    ['a tray of four, with what is spilled', tray, null, 6],
    ['buns of which more were sold than came', toast, null, 0],
    ['salt that nobody counts', free, null, undefined],
    ['what was cooked ahead', stew, null, 5],
  ];
  const wanted = sold.map(([name, , , left]) => [name, left]);
  const dishes = sold.map(([, product, size]) => size ?? product);
  const atTill = await own.servingsOf(scope, dishes);
  expect(sold.map(([name], index) => [name, atTill.get(dishes[index] ?? '')?.left])).toEqual(wanted);

  const online = () =>
    Promise.all(
      sold.map(async ([name, product, size]) => {
        const ids = [businessId, branchId, product, size].map((id) => (id ? `'${id}'` : 'null'));
        const [row] = await business.cloud.sql<{ answer: string | null }>(
          `select korvel.servings_left(${ids.join()}) as answer`,
        );
        return [name, row?.answer ? Number(row.answer) : undefined];
      }),
    );
  let told: unknown;
  await until(async () => {
    told = await online();
    return isDeepStrictEqual(told, wanted);
  }, 20_000).catch(() => expect(told).toEqual(wanted));
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { openTestBusiness, type TestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

/**
 * The modules are required when this function is called, not when the test file is read, so the
 * test business decides when they load. The type imports alone load nothing.
 */
const load = () => ({
  ...(require('@/apps/korvel/offline/inventory/recipes/dishUses') as typeof import('@/apps/korvel/offline/inventory/recipes/dishUses')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/services/catalog/goodsWrites') as typeof import('@/apps/korvel/services/catalog/goodsWrites')),
  ...(require('@/apps/korvel/services/kitchen/cookAhead') as typeof import('@/apps/korvel/services/kitchen/cookAhead')),
  ...(require('@/apps/korvel/services/orders/dispatchDueOrders') as typeof import('@/apps/korvel/services/orders/dispatchDueOrders')),
  ...(require('./recipeService') as typeof import('./recipeService')),
});

let business: TestBusiness<ReturnType<typeof load>>;
beforeAll(async () => {
  business = await openTestBusiness({ load, vertical: 'cafe' });
});
// The business is undefined if opening it failed, and the question mark keeps that first error
// from being followed by a second one.
afterAll(() => business?.end());

test('the shop’s link offers as many of a dish as the till has, also after it has sold some', async () => {
  const { businessId, branchId, userId } = business.session;
  const scope = { businessId, branchId };
  const { own } = await business.openTill();

  // What is given in `more` comes last, so a dish can add its kind and its inventory policy to the
  // common fields.
  const goods = async (name: string, unit: string, more = {}) => {
    const id = randomUUID();
    const made = { ...scope, id, name, unit, categoryId: '', sellingPrice: 90, createdBy: userId, ...more };
    await own.createProduct(made);
    return id;
  };
  const stock = async (name: string, unit: string, quantityDelta: number) => {
    const productId = await goods(name, unit);
    await own.recordStock([{ ...scope, productId, type: 'purchase', quantityDelta }]);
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
  // Salt gets no stock movement at all. That is different from a stock of zero: it must not limit
  // the dishes that use it.
  const salt = await goods('Salt', 'kg');
  // One bun came and three were sold, so the stock stands at -2. The toast must then show 0, not a
  // negative number.
  await own.recordStock([{ ...scope, productId: buns, type: 'sale', quantityDelta: -3 }]);
  // Two packs make 24 slices. At 5 slices a burger that is 4.8, so 4 whole burgers.
  await own.saveUnitConversion({
    ...scope,
    itemId: cheese,
    fromUnit: 'pack',
    toUnit: 'slice',
    multiplier: 12,
  });

  const burger = await dish('Burger');
  // Only Double gets a recipe of its own below. Small has none and must follow the recipe of the
  // burger itself.
  const [double, small] = [randomUUID(), randomUUID()];
  for (const [id, name] of [
    [double, 'Double'],
    [small, 'Small'],
  ] as const) {
    await own.createVariant({ ...scope, id, productId: burger, name, sellingPrice: 120, createdBy: userId });
  }
  await make(burger, [part(patty, 3, 'pc')]);
  // This second version takes the place of the one with three patties. The 11 patties would do for
  // 11 burgers, so the cheese sets the limit of 4.
  await make(burger, [part(patty, 1, 'pc'), part(cheese, 5, 'slice'), part(salt, 2, 'g')]);
  // Two patties each out of 11 make 5, and no cheese is needed.
  await make(burger, [part(patty, 2, 'pc')], { menuVariantId: double, sizeLabel: 'Double' });
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString();
  // Nine patties each would leave a single burger. As this version holds only from tomorrow,
  // neither side may count with it yet.
  await make(burger, [part(patty, 9, 'pc')], { effectiveFrom: tomorrow });
  const tray = await dish('Tray');
  // The yield of 4 makes 300 ml into 75 ml a serving, before the waste is added. Taking the 300 ml
  // as one serving would give far too few.
  await make(tray, [part(sauce, 300, 'ml', { wastagePercent: 10 })], { yieldQuantity: 4 });
  const toast = await dish('Toast');
  await make(toast, [part(buns, 1, 'pc')]);
  const free = await dish('Salt water');
  await make(free, [part(salt, 1, 'g')]);
  const stew = await dish('Stew');
  await make(stew, [part(sauce, 100, 'ml')]);
  // Five servings of 100 ml use up half of the litre of sauce. The trays are reckoned from the
  // other 500 ml, which gives 6, and the stew offers the 5 that are cooked.
  await own.cookAhead({ ...scope, menuProductId: stew, menuName: 'Stew', plannedYield: 5 });

  // Without a number there is no limit, which is not the same as 0. The last number holds after an
  // order of two burgers, one tray and one stew: 24 - 10 leaves 14 slices for 2 burgers, and 11 -
  // 2 leaves 9 patties for 4 doubles.
  const sold: Array<[name: string, product: string, size: string | null, left?: number, then?: number]> = [
    ['two packs of cheese', burger, null, 4, 2],
    ['a size with a recipe of its own', burger, double, 5, 4],
    ['a size made like the others', burger, small, 4, 2],
    ['a tray of four, with what is spilled', tray, null, 6, 5],
    ['buns of which more were sold than came', toast, null, 0, 0],
    ['salt that nobody counts', free, null],
    ['what was cooked ahead', stew, null, 5, 4],
  ];
  const atTill = async () => {
    // The till is asked by the id of the size where there is one, while the cloud gets product and
    // size separately.
    const dishes = sold.map(([, product, size]) => size ?? product);
    const found = await own.servingsOf(scope, dishes);
    return dishes.map((dish) => found.get(dish)?.left);
  };
  const online = () =>
    Promise.all(
      sold.map(async ([, product, size]) => {
        const ids = [businessId, branchId, product, size].map((id) => (id ? `'${id}'` : 'null'));
        const [row] = await business.cloud.sql<{ answer: string | null }>(
          `select korvel.servings_left(${ids.join()}) as answer`,
        );
        // The answer comes as text, so '0' still counts as an answer and becomes 0. Only null
        // turns into undefined, which is how the till's missing entry reads as well.
        return row?.answer ? Number(row.answer) : undefined;
      }),
    );
  const bothSay = async (wanted: ReadonlyArray<number | undefined>) => {
    const named = (answers: typeof wanted) => sold.map(([name], index) => [name, answers[index]]);
    for (const read of [atTill, online]) {
      let told: typeof wanted = [];
      const isSaid = async () => {
        told = await read();
        return isDeepStrictEqual(told, wanted);
      };
      // Each side may need a while to catch up. When the time is over, the last answers are
      // compared with the dish descriptions beside them, so the failure shows which dish is wrong.
      await until(isSaid, 20_000).catch(() => expect(named(told)).toEqual(named(wanted)));
    }
  };
  await bothSay(sold.map(([, , , left]) => left));

  const { device } = business.shop;
  const place = { business_id: businessId, branch_id: branchId };
  const shop = { ...place, slug: 'burgers', display_name: 'Burgers', status: 'published' };
  await device.from('korvel_online_stores').insert(shop).throwOnError();
  const wanted = Object.entries({ [burger]: 2, [tray]: 1, [stew]: 1 });
  // Each listing takes the product's id as its own, which is why the order lines can use the same
  // ids as publication ids.
  const listings = wanted.map(([id]) => ({
    ...place,
    id,
    product_id: id,
    title: 'Dish',
    price: 90,
    published: true,
  }));
  await device.from('korvel_online_publications').insert(listings).throwOnError();
  const request = {
    action: 'submit_order',
    slug: shop.slug,
    idempotencyKey: 'first',
    accessToken: randomUUID(),
    customerName: 'Ana',
    customerPhone: '0917 123 4567',
    fulfilmentMethod: 'pickup',
    lines: wanted.map(([publicationId, quantity]) => ({ publicationId, quantity })),
  };
  const { data } = await device.functions.invoke('korvel-online-storefront', { body: request });
  const body = { ...scope, orderId: data.order.id, action: 'approve' };
  await device.functions.invoke('korvel-online-order-action', { body });
  // Dispatching is tried again on each round, because the approved order may not have reached the
  // till yet. The burgers falling from 4 to 2 show that it has.
  await until(async () => {
    await own.dispatchDueAdvanceOrders(scope);
    return (await atTill())[0] === 2;
  });
  await bothSay(sold.map(([, , , , then]) => then));
});

import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { createProduct, updateProduct } from './goodsWrites';
import { calculateEquivalentMarkup, calculateSellingPrice } from './markupPricing';

test.each([
  [80, 25, 100],
  [10.01, 15, 11.51],
  [250, 7, 267.5],
  [100, 12.5, 113],
  [0, 40, 0],
])('what costs %d sells at %d%% more for %d', (cost, markup, price) => {
  expect(calculateSellingPrice(cost, markup)).toBe(price);
});

test.each([
  [90, 125, 38.8889],
  [100, 80, -20],
  // Halves go up, also below zero.
  [640, 1, -99.8437],
  [0, 5, null],
])('%d sold for %d', (cost, price, markup) => {
  expect(calculateEquivalentMarkup(cost, price)).toBe(markup);
});

test('wherever somebody changes a cost, the price goes along, until somebody enters one', async () => {
  const session: KorvelSession = { userId: 'nena', businessId: 'shop', branchId: 'main', role: 'owner' };
  enterWorkplace(session);
  const scope = { businessId: 'shop', branchId: 'main' };
  const marked = { pricingMode: 'cost_plus_markup', markupPercent: 25, costPrice: 80 } as const;
  const pump = await createProduct({
    ...scope,
    name: 'Pump',
    categoryId: 'general',
    unit: 'pcs',
    sellingPrice: 0,
    ...marked,
  });
  const read = async () => {
    const { sellingPrice, pricingMode } = (await products.get(scope, pump.id)) ?? {};
    return [sellingPrice, pricingMode];
  };
  expect(await read()).toEqual([100, 'cost_plus_markup']);
  await updateProduct(scope, pump.id, { costPrice: 100 });
  expect(await read()).toEqual([125, 'cost_plus_markup']);
  await updateProduct(scope, pump.id, { sellingPrice: 120 });
  await updateProduct(scope, pump.id, { costPrice: 200 });
  expect(await read()).toEqual([120, 'fixed']);
});

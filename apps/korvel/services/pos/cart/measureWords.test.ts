import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import { pricedUnit, soldQuantity } from '@/apps/korvel/offline/pos/measureWords';
import { addProductToCart, countItems, setLineRoofing } from './cartLines';

test('sheets that are cut say their length beside their number and their price', () => {
  const sheet = {
    id: 'p',
    productId: 'p',
    name: 'Rib-Type',
    price: 335,
    unit: 'm',
    status: 'available',
  } as const;
  const [line] = addProductToCart([], { ...sheet, tracksMeters: true }, true);
  if (!line?.roofing) throw new Error('Not cut to length.');
  const cart = setLineRoofing([line], posCartLineKey(line), { ...line.roofing, lengthMeters: 3.2 }, 6);
  expect(cart.map((each) => [soldQuantity(each), each.price, pricedUnit(each)])).toEqual([
    ['6 (3.2 m)', 1072, '3.2 m'],
  ]);
  expect(countItems(cart)).toBe(6);
});

test.each([
  ['strip', 10, 3, '3 strips'],
  ['box', 100, 1, '1 box'],
  ['tablet', 1, 3, '3'],
  ['kg', 1, 0.75, '0.75 kg'],
])('a receipt names the %s where a number says too little', (unit, baseUnitQuantity, qty, said) => {
  const goods = { catalogItemId: 'p', productId: 'p', name: 'P', price: 5, unit, baseUnitQuantity, qty };
  expect(soldQuantity(goods)).toBe(said);
});

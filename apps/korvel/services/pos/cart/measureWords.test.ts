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

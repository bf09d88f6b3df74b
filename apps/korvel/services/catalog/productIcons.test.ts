import {
  getProductIconPalette,
  PRODUCT_ICON_CATALOG,
  productIconKeyFromUri,
  productIconUri,
} from './productIcons';

test('every icon has an address of its own, which is taken for no picture', () => {
  const keys = PRODUCT_ICON_CATALOG.map(({ key }) => key);
  expect(new Set(keys).size).toBe(45);
  expect(keys.map((key) => productIconKeyFromUri(productIconUri(key)))).toEqual(keys);
  const others = ['korvel-product-icon://', 'korvel-product-icon://Basket', 'file:///basket.png', undefined];
  for (const uri of others) expect(productIconKeyFromUri(uri)).toBeUndefined();
});

test('an icon keeps its colours', () => {
  expect(getProductIconPalette()).toEqual({
    glow: '#f4fbfa',
    body: '#d0f1ea',
    edge: '#7fe1cd',
    symbolLight: '#6febd3',
    symbol: '#21caa8',
    symbolDark: '#0e715e',
  });
  expect(getProductIconPalette('flower').symbol).toBe('#5eca21');
  expect(getProductIconPalette('package').symbol).toBe('#DF9705');
});

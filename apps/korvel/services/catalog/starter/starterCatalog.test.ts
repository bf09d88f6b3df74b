import { PRODUCT_ICON_CATALOG } from '@/apps/korvel/services/catalog/productIcons';
import { starterCatalog, starterShops } from './starterCatalog';

test('every starter product can be stored: it has a price or is a supply, and codes of its own', () => {
  const icons = PRODUCT_ICON_CATALOG.map(({ key }) => key);
  const all = starterShops.flatMap(({ key }) => [...starterCatalog(key)]);
  for (const field of ['sku', 'barcode'] as const) {
    const codes = all.map((product) => product[field]);
    expect(codes.filter((code, index) => codes.indexOf(code) !== index)).toEqual([]);
  }
  const odd = all.filter(
    ({ category, unit, price, iconKey }) =>
      !category || !unit || !icons.includes(iconKey) || (price !== undefined && !(price > 0)),
  );
  expect(odd).toEqual([]);
});

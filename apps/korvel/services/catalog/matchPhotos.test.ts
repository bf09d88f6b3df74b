import { createProductsBatch, createVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import { findPhotographed } from './matchPhotos';

const shop = { businessId: 'shop', branchId: 'main' };

test('pictures go to the products that they are named after, and to nobody when several could be meant', async () => {
  const product = (name: string, more = {}) => ({
    ...shop,
    categoryId: '',
    unit: 'pcs',
    sellingPrice: 1,
    name,
    ...more,
  });
  const [, soda] = await createProductsBatch([
    product('Pina Juice 1L'),
    product('Soda 1.5L', { sku: 'SODA-BIG' }),
    product('Tea', { barcode: '480123' }),
    product('Corned Beef 150g'),
    product('Corned Beef 260g'),
    product('Jackfruit', { brand: 'Bakawan' }),
  ]);
  await createVariant({ ...shop, productId: soda?.id ?? '', name: 'Diet', sellingPrice: 1 });
  const pictures: Record<string, string | undefined> = {
    'PIÑA juice (1L).JPG': 'Pina Juice 1L',
    'Soda 1.5L': 'Soda 1.5L',
    'soda_big.png': 'Soda 1.5L',
    '480123.heic': 'Tea',
    'IMG tea.jpg': undefined,
    'corned beef.jpg': undefined,
    'corned beef 260g front.jpg': 'Corned Beef 260g',
    'J.jpg': undefined,
    'bakawan.jpg': undefined,
    '.jpg': undefined,
  };
  const found = await findPhotographed(shop, Object.keys(pictures));
  expect(Object.fromEntries(Object.keys(pictures).map((file, index) => [file, found[index]?.name]))).toEqual(
    pictures,
  );
});

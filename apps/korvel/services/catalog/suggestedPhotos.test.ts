import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { createProductsBatch } from './goodsWrites';
import { productIconUri } from './productIcons';
import { giveSuggestedPhotos } from './suggestedPhotos';

const shop = { businessId: 'shop', branchId: 'main' };
const answers: Record<string, [status: number, type: string]> = {
  '11': [200, 'image/jpeg'],
  // Many hosts answer with their first page whatever they are asked for.
  '22': [200, 'text/html'],
  '33': [404, 'image/png'],
  '44': [200, 'image/jpeg'],
};

test('a new product gets the photo of its barcode, unless there is none or somebody has chosen one', async () => {
  Object.assign(buildSettings, { webAppBaseUrl: 'https://korvel.example' });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const [, code = ''] = /suggested-products\/(\d+)\.jpg$/.exec(String(url)) ?? [];
    const [status, type] = answers[code] ?? [500, ''];
    return new Response('x', { status, headers: { 'content-type': type } });
  });
  const icon = productIconUri('can');
  const made = await createProductsBatch(
    Object.keys(answers).map((barcode) => ({
      ...shop,
      name: barcode,
      barcode,
      categoryId: '',
      unit: 'pcs',
      sellingPrice: 1,
      thumbnailUri: icon,
      photoStatus: barcode === '44' ? ('approved' as const) : undefined,
    })),
  );
  const ids = made.map(({ id }) => id);
  await giveSuggestedPhotos(shop, ids);
  const stored = await products.find(shop, { order: 'name_form' });
  expect(stored.map(({ thumbnailUri }) => thumbnailUri)).toEqual([
    expect.stringMatching(/^data:image\/jpeg/),
    icon,
    icon,
    icon,
  ]);
});

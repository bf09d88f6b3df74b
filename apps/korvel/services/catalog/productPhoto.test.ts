import type { ProductPhoto, ProductPhotoMetadata } from '@/apps/korvel/offline/catalog/types';
import { photoFieldsOf } from './productPhoto';

const metadata: ProductPhotoMetadata = {
  folderKey: 'products',
  path: 'p.jpg',
  source: 'camera',
  status: 'approved',
  syncStatus: 'local_only',
  updatedAt: '2026-12-23',
};
const stored: ProductPhoto = { photoUri: 'old.jpg', imageUri: 'old.jpg', thumbnailUri: 'old-small.jpg' };
const large = `data:image/jpeg;base64,${'A'.repeat(100_000)}`;
const small = 'data:image/jpeg;base64,AAAA';

test.each<[string, ProductPhoto, ProductPhoto]>([
  ['another change leaves it', {}, stored],
  [
    'a new one takes its place altogether',
    { photoMetadata: { ...metadata, localUri: 'new.jpg' } },
    { photoUri: 'new.jpg', imageUri: 'new.jpg', thumbnailUri: 'new.jpg', photoSource: 'camera' },
  ],
  [
    'a browser’s large one stays out of the record',
    { photoUri: large, thumbnailUri: small },
    { photoUri: undefined, imageUri: undefined, thumbnailUri: small },
  ],
  ['it can be taken away', { photoUri: '' }, { photoUri: undefined, thumbnailUri: undefined }],
])('a product’s photo: %s', (_, given, expected) => {
  expect(photoFieldsOf(given, stored)).toMatchObject(expected);
});

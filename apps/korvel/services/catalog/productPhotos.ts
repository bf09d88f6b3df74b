import type { CatalogProduct } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { fileService, safeFileName } from '@/apps/korvel/services/files/fileService';
import { optimizeImageAsset } from '@/apps/korvel/services/shell/optimizeImageAsset';
import type { PickedImage } from '@/platform/paper/images.types';
import { productIconKeyFromUri, productIconUri } from './productIcons';
import { productService } from './productService';

// The ways in which people decide about the picture of a product.

type PhotoSource = 'camera' | 'manual_upload' | 'built_in_icon' | 'starter_catalog' | 'skipped';

interface ProductKey extends BranchScope {
  productId: string;
}

/**
 * A picked picture as a product keeps it: one that a phone's screen can show large, and a small one, some 6 KB, that goes
 * wherever the product goes.
 */
export async function materializeProductPhotoSet({ uri, mimeType }: Pick<PickedImage, 'uri' | 'mimeType'>) {
  const { primaryUri, thumbnailUri } = await optimizeImageAsset({ uri, mimeType, kind: 'product' });
  return { photoUri: primaryUri, thumbnailUri };
}

const decide = (
  { productId, ...scope }: ProductKey,
  photoSource: PhotoSource,
  photo: Pick<CatalogProduct, 'photoUri' | 'thumbnailUri' | 'photoStatus'>,
): Promise<CatalogProduct> =>
  productService.update(scope, productId, {
    photoStatus: 'approved',
    ...photo,
    photoSource,
    photoUpdatedAt: new Date().toISOString(),
  });

/** Has the large picture listed among the business's files. A browser has none that could go anywhere. */
export async function listPhotoFile(
  { businessId, branchId, id: ownerId, photoUri = '' }: CatalogProduct,
  source: PhotoSource,
  { fileName: originalFileName, mimeType = 'image/jpeg' }: Partial<PickedImage> = {},
): Promise<void> {
  if (!/^(file:|~)/.test(photoUri)) return;
  await fileService.queueUpload({
    uploadWhenConfigured: true,
    file: {
      businessId,
      branchId,
      ownerType: 'product',
      ownerId,
      folderKey: 'products',
      fileName: safeFileName(originalFileName ?? `${ownerId}.jpg`),
      originalFileName,
      mimeType,
      localUri: photoUri,
      metadata: { source },
    },
  });
}

export async function approveManualProductPhoto(
  key: ProductKey,
  image: PickedImage,
  source: PhotoSource = 'manual_upload',
): Promise<CatalogProduct> {
  const product = await decide(key, source, await materializeProductPhotoSet(image));
  await listPhotoFile(product, source, image);
  return product;
}

/** A picture that stands in a form already, kept at once. Empty addresses take it away. */
export async function keepProductPhoto(
  key: ProductKey,
  { photoUri, thumbnailUri }: { photoUri: string; thumbnailUri: string },
): Promise<void> {
  const source = productIconKeyFromUri(thumbnailUri) ? 'built_in_icon' : 'manual_upload';
  await listPhotoFile(await decide(key, source, { photoUri, thumbnailUri }), source);
}

export function approveBuiltInProductIcon(key: ProductKey, iconKey: string): Promise<CatalogProduct> {
  const uri = productIconUri(iconKey);
  return decide(key, 'built_in_icon', { photoUri: uri, thumbnailUri: uri });
}

/** Nobody is asked for its picture again; one that it has stays. */
export const skipProductPhoto = (key: ProductKey): Promise<CatalogProduct> =>
  decide(key, 'skipped', { photoStatus: 'skipped' });

import type { ProductPhoto } from '@/apps/korvel/offline/catalog/records';

/** A product's picture fields, from what is given, else from the given photo's own record, else as they were. */
export function photoFieldsOf(given: ProductPhoto, stored: ProductPhoto = {}): ProductPhoto {
  const photo = given.photoMetadata;
  return {
    photoMetadata: photo ?? stored.photoMetadata,
    photoFileId: photo?.fileId ?? stored.photoFileId,
    photoUri: given.photoUri ?? photo?.localUri ?? stored.photoUri,
    imageUri: given.imageUri ?? given.photoUri ?? photo?.localUri ?? stored.imageUri,
    thumbnailUri: given.thumbnailUri ?? photo?.thumbnailUri ?? photo?.localUri ?? stored.thumbnailUri,
    photoStatus: given.photoStatus ?? photo?.status ?? stored.photoStatus,
    photoSource: given.photoSource ?? photo?.source ?? stored.photoSource,
    photoUpdatedAt: given.photoUpdatedAt ?? photo?.updatedAt ?? stored.photoUpdatedAt,
  };
}

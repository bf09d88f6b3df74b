import type { ProductPhoto } from '@/apps/korvel/offline/catalog/types';

const noPhoto: Record<keyof ProductPhoto, undefined> = {
  photoMetadata: undefined,
  photoFileId: undefined,
  photoUri: undefined,
  imageUri: undefined,
  thumbnailUri: undefined,
  photoStatus: undefined,
  photoSource: undefined,
  photoUpdatedAt: undefined,
};

const LONGEST_ADDRESS = 40_000;

/** A list of products must not carry large pictures that are their own addresses, and the cloud takes none. */
const light = (uri: string | undefined) => (uri && uri.length > LONGEST_ADDRESS ? undefined : uri);

/** A product's picture after a change: the new one, or the one that it had. An empty address takes it away. */
export function photoFieldsOf(given: ProductPhoto, stored: ProductPhoto = {}): ProductPhoto {
  if (given.photoUri === '') return noPhoto;
  const photo = given.photoMetadata;
  const full = given.photoUri ?? photo?.localUri ?? given.imageUri;
  const small = given.thumbnailUri ?? photo?.thumbnailUri ?? full;
  const { photoUri, imageUri, thumbnailUri } = small
    ? { photoUri: light(full), imageUri: light(given.imageUri ?? full), thumbnailUri: light(small) }
    : stored;
  return {
    // The addresses of the picture stand in the product itself.
    photoMetadata: photo ? { ...photo, localUri: undefined, thumbnailUri: undefined } : stored.photoMetadata,
    photoFileId: photo?.fileId ?? stored.photoFileId,
    photoUri,
    imageUri,
    thumbnailUri,
    photoStatus: given.photoStatus ?? photo?.status ?? stored.photoStatus,
    photoSource: given.photoSource ?? photo?.source ?? stored.photoSource,
    photoUpdatedAt:
      given.photoUpdatedAt ?? photo?.updatedAt ?? (small ? new Date().toISOString() : stored.photoUpdatedAt),
  };
}

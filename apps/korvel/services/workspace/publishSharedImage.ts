import { openCloud } from '@/platform/cloud/openCloud';
import { readBytes } from '@/platform/storage/files';

const MEDIA_BUCKET = 'korvel-public-media';

function mediaTypeOf(description: string): { contentType: string; extension: string } {
  if (description.includes('png')) return { contentType: 'image/png', extension: 'png' };
  if (description.includes('webp')) return { contentType: 'image/webp', extension: 'webp' };
  return { contentType: 'image/jpeg', extension: 'jpg' };
}

/** The address that a browser gives a chosen file says nothing about what it is; its first letters do. */
const readSignature = (bytes: Uint8Array): string =>
  String.fromCharCode(...bytes.subarray(0, 12)).toLowerCase();

/** Addresses that mean the same on every device: the web's, and drawings that are their own text. */
const isSharedAlready = (uri: string): boolean => /^(https?:|data:image\/svg)/i.test(uri);

/** Puts a picture of this device where every device of the business can see it, and answers its address. */
export async function publishSharedImage(image: {
  uri: string;
  businessId: string;
  branchId: string;
  stablePath: string;
  mimeType?: string;
}): Promise<string | undefined> {
  const uri = image.uri.trim();
  if (!uri) return undefined;
  if (isSharedAlready(uri)) return uri;
  const cloud = await openCloud();
  if (!cloud) return undefined;

  const bytes = await readBytes(uri).catch(() => {
    throw new Error('The selected image is no longer readable on this device.');
  });
  const kind = `${image.mimeType ?? readSignature(bytes)} ${uri.slice(0, 80)}`.toLowerCase();
  const { contentType, extension } = mediaTypeOf(kind);
  const name = image.stablePath.replace(/[^a-z0-9/_-]+/gi, '-').replace(/^-+|-+$/g, '');
  const path = [image.businessId, image.branchId, `${name}.${extension}`].filter(Boolean).join('/');

  const bucket = cloud.storage.from(MEDIA_BUCKET);
  const { error } = await bucket.upload(path, bytes, { contentType, upsert: true, cacheControl: '3600' });
  if (error) throw error;
  // Every publish has an address of its own, or devices would go on showing the picture before it.
  return `${bucket.getPublicUrl(path).data.publicUrl}?v=${encodeURIComponent(new Date().toISOString())}`;
}

import { imageSize, transformImage } from '@/platform/paper/images';
import { performanceWorkScheduler } from './performanceWorkScheduler';

/** Longest sides in pixels. */
const presets = {
  product: { primary: 1024, thumbnail: 160, quality: 0.78 },
  employee: { primary: 512, thumbnail: 128, quality: 0.8 },
  document: { primary: 1600, thumbnail: null, quality: 0.82 },
  logo: { primary: 1600, thumbnail: null, quality: 1 },
  signature: { primary: 1600, thumbnail: null, quality: 1 },
} as const;

const thumbnailQuality = 0.72;

export type ImageKind = keyof typeof presets;

export interface ImageAsset {
  uri: string;
  kind: ImageKind;
  mimeType?: string;
}

export interface OptimizedImage {
  primaryUri: string;
  thumbnailUri: string;
}

interface Size {
  width: number;
  height: number;
}

/** Nothing for a picture that fits, or whose size is not known. */
function shrinkTo(longestSide: number, { width, height }: Size): Partial<Size> | undefined {
  if (width <= 0 || height <= 0 || Math.max(width, height) <= longestSide) return undefined;
  return width >= height ? { width: longestSide } : { height: longestSide };
}

/** See-through marks stay so; photographs become far smaller as JPEG. */
function formatOf({ kind, mimeType = '' }: ImageAsset): 'png' | 'jpeg' {
  return kind === 'logo' || kind === 'signature' || /png/i.test(mimeType) ? 'png' : 'jpeg';
}

async function optimize(asset: ImageAsset): Promise<OptimizedImage> {
  const preset = presets[asset.kind];
  const size = await imageSize(asset.uri).catch(() => ({ width: 0, height: 0 }));
  const primary = await transformImage(asset.uri, {
    resize: shrinkTo(preset.primary, size),
    format: formatOf(asset),
    quality: preset.quality,
  });
  if (preset.thumbnail === null) return { primaryUri: primary.uri, thumbnailUri: primary.uri };
  const thumbnail = await transformImage(primary.uri, {
    resize: shrinkTo(preset.thumbnail, primary),
    format: 'jpeg',
    quality: thumbnailQuality,
    embed: true,
  });
  return { primaryUri: primary.uri, thumbnailUri: thumbnail.uri };
}

/** Every photo, logo and signature is brought to size here before it is stored. */
export async function optimizeImageAsset(asset: ImageAsset): Promise<OptimizedImage> {
  if (asset.uri.startsWith('data:')) return { primaryUri: asset.uri, thumbnailUri: asset.uri };
  return performanceWorkScheduler.runSerialized(`image:${asset.kind}`, () => optimize(asset));
}

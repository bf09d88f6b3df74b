import type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from '@/platform/images.types';
import { onReset } from './reset';

export type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from '@/platform/images.types';

interface Size {
  width: number;
  height: number;
}

let sizes = new Map<string, Size>();
let transforms: Array<ImageTransform & { uri: string }> = [];
let picked: ImagePickResult = { status: 'cancelled' };

onReset(() => {
  sizes = new Map();
  transforms = [];
  picked = { status: 'cancelled' };
});

export const pickImage = async (_options?: ImagePickOptions): Promise<ImagePickResult> => picked;

export async function imageSize(uri: string): Promise<Size> {
  const size = sizes.get(uri);
  if (!size) throw new Error('The picture cannot be read.');
  return size;
}

/** Computes sizes as a device would; the picture itself has no content here. */
export async function transformImage(uri: string, transform: ImageTransform): Promise<PickedImage> {
  const { width, height } = sizes.get(uri) ?? { width: 0, height: 0 };
  const { resize = {} } = transform;
  const scale = (resize.width ?? 0) / width || (resize.height ?? 0) / height || 1;
  const size = {
    width: resize.width ?? Math.round(width * scale),
    height: resize.height ?? Math.round(height * scale),
  };
  transforms.push({ ...transform, uri });
  const result = `file:///cache/picture-${transforms.length}.${transform.format}`;
  sizes.set(result, size);
  return { uri: result, ...size, mimeType: `image/${transform.format}` };
}

export const testImages = {
  add(uri: string, size: Size): void {
    sizes.set(uri, size);
  },
  pickWith(result: ImagePickResult): void {
    picked = result;
  },
  transforms: (): ReadonlyArray<ImageTransform & { uri: string }> => transforms,
};

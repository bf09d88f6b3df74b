/*
 * Picks, measures and redraws pictures with the browser's own elements. A picked file becomes an
 * object URL, which is decoded once to learn its size. Measuring and transforming both start with
 * load, so a picture that can't be decoded rejects with the same error in either. pngBytes goes
 * through transformImage and reads the bytes back from the data URL.
 */
import type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

export type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

async function load(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  // Without this a picture from another origin would taint the canvas, and toDataURL would throw.
  // It is set before src, which starts the loading.
  image.crossOrigin = 'anonymous';
  image.src = uri;
  await image.decode().catch(() => {
    throw new Error('This picture cannot be read.');
  });
  return image;
}

function askForFile(source: ImagePickOptions['source']): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = 'image/*';
    if (source === 'camera') input.capture = 'environment';
    input.onchange = () => resolve(input.files?.[0] ?? null);
    // Closing the window without a choice brings no change event: the promise would stay pending.
    input.oncancel = () => resolve(null);
    input.click();
  });
}

/** The browser's own window chooses the file; it cuts nothing. */
export async function pickImage({ source }: ImagePickOptions = {}): Promise<ImagePickResult> {
  const file = await askForFile(source);
  if (!file) return { status: 'cancelled' };
  const uri = URL.createObjectURL(file);
  return { status: 'picked', image: { uri, ...(await imageSize(uri)), mimeType: file.type } };
}

export async function imageSize(uri: string): Promise<{ width: number; height: number }> {
  const { naturalWidth: width, naturalHeight: height } = await load(uri);
  return { width, height };
}

/** Answers a new picture that is its own address, and so outlives the page; the one at `uri` stays as it is. */
export async function transformImage(
  uri: string,
  { resize = {}, format, quality = 1 }: ImageTransform,
): Promise<PickedImage> {
  const image = await load(uri);
  const proportions = image.naturalWidth / image.naturalHeight;
  const canvas = document.createElement('canvas');
  // A missing side follows the proportions. A picture of 4000 by 3000 with only a width of 800
  // gets the height 800 / (4 / 3) = 600. With both sides given it may be stretched; with neither
  // it keeps its size.
  canvas.width = Math.round(
    resize.width ?? (resize.height ? resize.height * proportions : image.naturalWidth),
  );
  canvas.height = Math.round(resize.height ?? canvas.width / proportions);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This browser cannot change pictures.');
  if (format === 'jpeg') {
    // What was see-through would turn black.
    context.fillStyle = '#FFFFFF';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  const mimeType = `image/${format}`;
  return { uri: canvas.toDataURL(mimeType, quality), width: canvas.width, height: canvas.height, mimeType };
}

export async function pngBytes(uri: string, width: number): Promise<Uint8Array<ArrayBuffer>> {
  const { uri: address } = await transformImage(uri, { resize: { width }, format: 'png' });
  return new Uint8Array(await (await fetch(address)).arrayBuffer());
}

import type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

export type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

async function load(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = uri;
  await image.decode().catch(() => {
    throw new Error('This picture cannot be read.');
  });
  return image;
}

function askForFiles(source: ImagePickOptions['source'], multiple = false): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = 'image/*';
    if (source === 'camera') input.capture = 'environment';
    input.multiple = multiple;
    input.onchange = () => resolve([...(input.files ?? [])]);
    input.oncancel = () => resolve([]);
    input.click();
  });
}

/** The browser's own window chooses the file; it cuts nothing. */
export async function pickImage({ source }: ImagePickOptions = {}): Promise<ImagePickResult> {
  const [file] = await askForFiles(source);
  return file ? { status: 'picked', image: await pictureOf(file) } : { status: 'cancelled' };
}

async function pictureOf(file: File): Promise<PickedImage> {
  const uri = URL.createObjectURL(file);
  return { uri, ...(await imageSize(uri)), mimeType: file.type, fileName: file.name };
}

/**
 * Answers pictures in the order in which the browser hands them over; none for somebody who changed their
 * mind.
 */
export async function pickImages(limit: number): Promise<PickedImage[]> {
  const files = await askForFiles('library', true);
  return Promise.all(files.slice(0, limit).map(pictureOf));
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
  canvas.width = Math.round(
    resize.width ?? (resize.height ? resize.height * proportions : image.naturalWidth),
  );
  canvas.height = Math.round(resize.height ?? canvas.width / proportions);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This browser cannot change pictures.');
  if (format === 'jpeg') {
    // JPEG knows no transparency: what was see-through would turn black.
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

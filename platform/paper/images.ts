import { Directory, File, Paths } from 'expo-file-system';
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import {
  type ImagePickerAsset,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker';
import { Image } from 'react-native';
import { fromLastingAddress, toLastingAddress } from '@/platform/cloud/lastingAddress';
import type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

export type { ImagePickOptions, ImagePickResult, ImageTransform, PickedImage } from './images.types';

export async function pickImage({
  source = 'library',
  crop,
}: ImagePickOptions = {}): Promise<ImagePickResult> {
  const options = {
    mediaTypes: ['images' as const],
    allowsEditing: Boolean(crop),
    aspect: crop && ([...crop] as [number, number]),
  };
  if (source === 'camera' && !(await requestCameraPermissionsAsync()).granted) return { status: 'denied' };
  const result = await (source === 'camera' ? launchCameraAsync(options) : launchImageLibraryAsync(options));
  const image = result.assets?.[0];
  if (!image) return { status: 'cancelled' };
  return { status: 'picked', image: pictureOf(image) };
}

const pictureOf = ({ uri, width, height, mimeType, fileName }: ImagePickerAsset): PickedImage => ({
  uri,
  width,
  height,
  mimeType,
  fileName: fileName ?? undefined,
});

/** Answers pictures in the order in which they were chosen; none for somebody who changed their mind. */
export async function pickImages(limit: number): Promise<PickedImage[]> {
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: ['images'],
    allowsMultipleSelection: true,
    orderedSelection: true,
    selectionLimit: limit,
  });
  return (assets ?? []).map(pictureOf);
}

export function imageSize(uri: string): Promise<{ width: number; height: number }> {
  return Image.getSize(fromLastingAddress(uri));
}

/** New pictures are made in the cache, which a phone short of room empties without asking. */
async function keep(uri: string): Promise<string> {
  const folder = new Directory(Paths.document, 'pictures');
  folder.create({ intermediates: true, idempotent: true });
  const file = new File(uri);
  await file.move(folder);
  return toLastingAddress(file.uri);
}

/** The picture as a PNG of that width. Nothing of it stays on the device. */
export async function pngBytes(uri: string, width: number): Promise<Uint8Array<ArrayBuffer>> {
  const context = ImageManipulator.manipulate(fromLastingAddress(uri));
  context.resize({ width });
  const picture = await context.renderAsync();
  try {
    const file = new File((await picture.saveAsync({ format: SaveFormat.PNG })).uri);
    const bytes = await file.bytes();
    file.delete();
    return bytes;
  } finally {
    picture.release();
    context.release();
  }
}

/** Answers a new picture; the one at `uri` stays as it is. */
export async function transformImage(
  uri: string,
  { resize, format, quality = 1, embed = false }: ImageTransform,
): Promise<PickedImage> {
  const context = ImageManipulator.manipulate(fromLastingAddress(uri));
  if (resize) context.resize(resize);
  const picture = await context.renderAsync();
  try {
    const saved = await picture.saveAsync({
      format: format === 'png' ? SaveFormat.PNG : SaveFormat.JPEG,
      compress: quality,
      base64: embed,
    });
    const { width, height } = saved;
    const mimeType = `image/${format}`;
    if (!embed) return { uri: await keep(saved.uri), width, height, mimeType };
    new File(saved.uri).delete();
    return { uri: `data:${mimeType};base64,${saved.base64}`, width, height, mimeType };
  } finally {
    // A photo takes up to 50 MB while it is worked on: too much for a cheap phone to wait until it is cleared away.
    picture.release();
    context.release();
  }
}

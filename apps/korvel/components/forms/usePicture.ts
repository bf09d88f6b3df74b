import { type ImageKind, optimizeImageAsset } from '@/apps/korvel/services/shell/optimizeImageAsset';
import { notify } from '@/platform/device/dialogs';
import { pickImage } from '@/platform/paper/images';
import type { ImagePickOptions } from '@/platform/paper/images.types';
import { useAction } from '@/ui/useAction';
import type { PictureSource } from './PictureButtons';

export interface PictureOptions extends Pick<ImagePickOptions, 'crop'> {
  /** The message for when the device refuses the camera. */
  refusal?: { title: string; message: string };
}

const usualRefusal = {
  title: 'Camera permission needed',
  message: 'Allow camera access to take photos, or use Choose File instead.',
};

/** Takes or chooses a picture, and hands on the small one: some 6 KB, which go wherever their record goes. */
export function usePicture(
  kind: ImageKind,
  onPicked: (uri: string) => unknown,
  { crop, refusal = usualRefusal }: PictureOptions = {},
) {
  const { action, act } = useAction<PictureSource>();
  const take = (source: PictureSource) =>
    act(source, async () => {
      try {
        const picked = await pickImage({ source, crop });
        if (picked.status === 'denied') await notify(refusal.title, refusal.message);
        if (picked.status !== 'picked') return;
        const { uri, mimeType } = picked.image;
        await onPicked((await optimizeImageAsset({ uri, mimeType, kind })).thumbnailUri);
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });
  return { busy: action, take };
}

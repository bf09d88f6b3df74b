import { useState } from 'react';
import type { PictureSource } from '@/apps/korvel/components/forms/PictureButtons';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { findPhotographed } from '@/apps/korvel/services/catalog/matchPhotos';
import {
  approveBuiltInProductIcon,
  approveManualProductPhoto,
  skipProductPhoto,
} from '@/apps/korvel/services/catalog/productPhotos';
import { type PickedImage, pickImage, pickImages } from '@/platform/paper/images';
import { fillText } from '@/platform/values/filledText';
import { useAction } from '@/ui/useAction';

const MOST_PICTURES = 100;

/** Taken or chosen, and not kept yet. */
interface PendingPhoto {
  item: CatalogItem;
  image: PickedImage;
  source: PictureSource;
}

export interface PhotoWorkOptions {
  scope: BranchScope & { isMenu?: boolean };
  item: CatalogItem | undefined;
  onDone: (item: CatalogItem) => void;
}

export type PhotoWork = ReturnType<typeof usePhotoWork>;

const keyOf = ({ businessId, branchId, productId }: CatalogItem) => ({ businessId, branchId, productId });
const reasonOf = (error: unknown, otherwise: string) =>
  error instanceof Error && error.message ? error.message : otherwise;

/**
 * Does what can be done about the picture of one product, one thing at a time, and says what became of it.
 */
export function usePhotoWork({ scope, item, onDone }: PhotoWorkOptions) {
  const { action, act } = useAction<PictureSource | 'save' | 'icon' | 'skip' | 'match'>();
  const [pending, setPending] = useState<PendingPhoto>();
  const [message, setMessage] = useState('');

  const take = (source: PictureSource) =>
    act(source, async () => {
      if (!item) return;
      try {
        const picked = await pickImage({ source, crop: [1, 1] });
        if (picked.status === 'denied') {
          setMessage('Allow camera access to take photos, or use Choose File instead.');
        }
        if (picked.status !== 'picked') return;
        setPending({ item, image: picked.image, source });
        setMessage('Photo ready. Tap Save Photo & Next.');
      } catch {
        setMessage(
          source === 'camera'
            ? 'The camera could not open. Try Choose File instead.'
            : 'The photo picker could not open. Try again.',
        );
      }
    });

  /** Stays with its product, whatever was chosen in the list meanwhile. */
  async function decide(
    of: CatalogItem,
    { work, done, failed }: { work: () => Promise<unknown>; done: string; failed: string },
  ): Promise<boolean> {
    try {
      await work();
    } catch (error) {
      setMessage(reasonOf(error, failed));
      return false;
    }
    setPending(undefined);
    onDone(of);
    setMessage(fillText(done, { name: of.name }));
    return true;
  }

  const save = () =>
    act('save', async () => {
      if (!pending) return;
      const { item: of, image, source } = pending;
      await decide(of, {
        work: () =>
          approveManualProductPhoto(keyOf(of), image, source === 'camera' ? 'camera' : 'manual_upload'),
        done: '{name} saved. Ready for the next item.',
        failed: 'The photo could not be saved. Try again.',
      });
    });

  const skip = () =>
    act('skip', async () => {
      if (!item) return;
      await decide(item, {
        work: () => skipProductPhoto(keyOf(item)),
        done: '{name} skipped. Ready for the next item.',
        failed: 'This item could not be skipped.',
      });
    });

  const chooseIcon = (of: CatalogItem, iconKey: string, onSaved: () => void) =>
    act('icon', async () => {
      const isSaved = await decide(of, {
        work: () => approveBuiltInProductIcon(keyOf(of), iconKey),
        done: '{name} saved with a built-in icon. Ready for the next item.',
        failed: 'The icon could not be saved.',
      });
      if (isSaved) onSaved();
    });

  const matchMany = () =>
    act('match', async () => {
      setMessage('Choose photos named after the product, its SKU, or its barcode.');
      try {
        const images = await pickImages(MOST_PICTURES);
        if (images.length === 0) return;
        const found = await findPhotographed(
          scope,
          images.map(({ fileName = '' }) => fileName),
        );
        const saved = new Set<string>();
        for (const [index, image] of images.entries()) {
          const match = found[index];
          // The first picture of a product wins.
          if (!match || saved.has(match.id)) continue;
          await approveManualProductPhoto(keyOf(match), image);
          saved.add(match.id);
          setMessage(
            fillText('Photos saved: {count} of {total}', { count: saved.size, total: images.length }),
          );
        }
        const skipped = images.length - saved.size;
        setMessage(
          skipped === 0
            ? fillText('Photos matched and saved: {count}', { count: saved.size })
            : fillText(
                'Photos matched and saved: {count}. Skipped: {skipped}. Rename those to the exact product name, SKU, or barcode.',
                { count: saved.size, skipped },
              ),
        );
      } catch (error) {
        setMessage(reasonOf(error, 'The bulk photos could not be saved.'));
      }
    });

  return {
    action,
    message,
    pending,
    drop: () => setPending(undefined),
    take,
    save,
    skip,
    chooseIcon,
    matchMany,
  };
}

import { useState } from 'react';
import { EditorSection } from '@/apps/korvel/components/catalog/editor/EditorSection';
import { PhotoField, type PictureAddresses } from '@/apps/korvel/components/catalog/PhotoField';
import { getProductPhotoManagerTab } from '@/apps/korvel/offline/catalog/catalogKinds';
import type { ProductPhotoTab } from '@/apps/korvel/offline/catalog/types';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { keepProductPhoto } from '@/apps/korvel/services/catalog/productPhotos';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';

const states: Readonly<Record<ProductPhotoTab, string>> = {
  has_photo: 'Has a photo',
  missing: 'No photo yet — add one to help identify this product in POS.',
  low_quality: 'Low quality',
  pending_review: 'To be looked at',
  skipped: 'Skipped: nobody is asked for it',
};

/** The picture of an item, kept as soon as it is chosen. Sizes share that of their product. */
export function PhotoSection({ item }: { item: InventoryRow }) {
  const [chosen, setChosen] = useState<PictureAddresses>();
  const { typedName: name, photoUri = '', thumbnailUri = '' } = item;
  async function keep(picture: PictureAddresses) {
    setChosen(picture);
    try {
      await keepProductPhoto(item, picture);
    } catch (error) {
      await notify('Photo failed', sanitizeError(error));
    }
    setChosen(undefined);
  }
  return (
    <EditorSection title="Photo" description={states[getProductPhotoManagerTab(item)]}>
      <PhotoField
        values={{ photoUri, thumbnailUri, ...chosen, name }}
        onChange={(picture) => void keep(picture)}
        disabled={chosen !== undefined}
      />
    </EditorSection>
  );
}

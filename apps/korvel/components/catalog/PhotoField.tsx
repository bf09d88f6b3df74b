import { StyleSheet, View } from 'react-native';
import type { PictureSource } from '@/apps/korvel/components/forms/PictureButtons';
import { productIconUri } from '@/apps/korvel/services/catalog/productIcons';
import { materializeProductPhotoSet } from '@/apps/korvel/services/catalog/productPhotos';
import { notify } from '@/platform/device/dialogs';
import { type ImagePickOptions, pickImage } from '@/platform/paper/images';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { PictureSources } from './PictureSources';
import { ProductPicture } from './ProductPicture';

export interface PictureAddresses {
  photoUri: string;
  thumbnailUri: string;
}

export interface PhotoFieldProps {
  values: PictureAddresses & { name: string };
  onChange: (picture: PictureAddresses) => void;
  disabled?: boolean;
}

const UNOPENED: Readonly<Record<PictureSource, readonly [title: string, message: string]>> = {
  camera: ['Camera unavailable', 'Could not open the camera. You can still choose a photo from this device.'],
  library: ['Upload failed', 'Could not open the photo picker. Please try again.'],
};

/** Takes a picture or asks for one, and hands it over as a product keeps it. `crop`: whoever picks it cuts it to that shape. */
export function usePhotoPick(
  onChange: (picture: PictureAddresses) => void,
  { crop }: Pick<ImagePickOptions, 'crop'> = {},
) {
  const { action, act } = useAction<PictureSource>();
  const pick = (source: PictureSource) =>
    act(source, async () => {
      const picked = await pickImage({ source, crop }).catch(() => notify(...UNOPENED[source]));
      if (!picked) return;
      try {
        if (picked.status === 'denied') {
          await notify('Camera permission needed', 'Allow camera access to take a product photo right away.');
        }
        if (picked.status !== 'picked') return;
        onChange(await materializeProductPhotoSet(picked.image));
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });
  return { action, pick };
}

/** A product's picture: taken, chosen, or one of the built-in icons. It is kept when the product is saved. */
export function PhotoField({ values, onChange, disabled = false }: PhotoFieldProps) {
  const { action, pick } = usePhotoPick(onChange);
  return (
    <View style={atoms.lineMd}>
      <ProductPicture of={values} size={72} />
      <View style={styles.side}>
        <AppText muted variant="caption">
          {values.thumbnailUri ? 'Photo' : 'An icon stands for it until you add a photo.'}
        </AppText>
        <PictureSources
          of={values}
          busy={action}
          disabled={disabled}
          onTake={pick}
          onIcon={(key, close) => {
            const uri = productIconUri(key);
            onChange({ photoUri: uri, thumbnailUri: uri });
            close();
          }}
        >
          {values.thumbnailUri ? (
            <KitButton
              compact
              tone="quiet"
              label="Remove"
              disabled={disabled}
              onPress={() => onChange({ photoUri: '', thumbnailUri: '' })}
            />
          ) : null}
        </PictureSources>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  side: { flex: 1, minWidth: 0, gap: spacing.sm },
});

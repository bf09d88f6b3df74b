import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import Shapes from 'lucide-react-native/icons/shapes';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { productIconKeyFromUri, productIconUri } from '@/apps/korvel/services/catalog/productIcons';
import { materializeProductPhotoSet } from '@/apps/korvel/services/catalog/productPhotos';
import { notify } from '@/platform/dialogs';
import { pickImage } from '@/platform/images';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { ProductIconPickerModal } from './icons/ProductIconPickerModal';
import { ProductPicture } from './ProductPicture';

interface PictureAddresses {
  photoUri: string;
  thumbnailUri: string;
}

export interface PhotoFieldProps {
  values: PictureAddresses & { name: string };
  onChange: (picture: PictureAddresses) => void;
  disabled?: boolean;
}

const ink = { size: 16, color: colors.brand };

/** A product's picture: taken, chosen, or one of the built-in icons. It is kept when the product is saved. */
export function PhotoField({ values, onChange, disabled = false }: PhotoFieldProps) {
  const { action, act } = useAction<'camera' | 'library'>();
  const [isChoosingIcon, setIsChoosingIcon] = useState(false);

  const pick = (source: 'camera' | 'library') => () =>
    act(source, async () => {
      try {
        const picked = await pickImage({ source });
        if (picked.status === 'denied') {
          await notify('Camera permission needed', 'Allow camera access to take a product photo right away.');
        }
        if (picked.status !== 'picked') return;
        onChange(await materializeProductPhotoSet(picked.image));
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });

  return (
    <View style={styles.row}>
      <ProductPicture of={values} size={72} />
      <View style={styles.side}>
        <AppText muted variant="caption">
          {values.thumbnailUri ? 'Photo' : 'A basket stands for it until you add a photo.'}
        </AppText>
        <View style={styles.buttons}>
          <KitButton
            compact
            tone="secondary"
            label="Take photo"
            icon={<Camera {...ink} />}
            busy={action === 'camera'}
            disabled={disabled}
            onPress={pick('camera')}
          />
          <KitButton
            compact
            tone="secondary"
            label="Choose file"
            icon={<ImageIcon {...ink} />}
            busy={action === 'library'}
            disabled={disabled}
            onPress={pick('library')}
          />
          <KitButton
            compact
            tone="secondary"
            label="Icon"
            icon={<Shapes {...ink} />}
            disabled={disabled}
            onPress={() => setIsChoosingIcon(true)}
          />
          {values.thumbnailUri ? (
            <KitButton
              compact
              tone="quiet"
              label="Remove"
              disabled={disabled}
              onPress={() => onChange({ photoUri: '', thumbnailUri: '' })}
            />
          ) : null}
        </View>
      </View>
      <ProductIconPickerModal
        visible={isChoosingIcon}
        productName={values.name}
        selectedKey={productIconKeyFromUri(values.thumbnailUri)}
        onSelect={(key) => {
          const uri = productIconUri(key);
          onChange({ photoUri: uri, thumbnailUri: uri });
          setIsChoosingIcon(false);
        }}
        onClose={() => setIsChoosingIcon(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  side: { flex: 1, minWidth: 0, gap: spacing.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
});

import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import Shapes from 'lucide-react-native/icons/shapes';
import Trash2 from 'lucide-react-native/icons/trash-2';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProductIconPickerModal } from '@/apps/korvel/components/catalog/icons/ProductIconPickerModal';
import { type PictureAddresses, usePhotoPick } from '@/apps/korvel/components/catalog/PhotoField';
import { ProductPicture } from '@/apps/korvel/components/catalog/ProductPicture';
import { productIconKeyFromUri, productIconUri } from '@/apps/korvel/services/catalog/productIcons';
import { AppText } from '@/ui/AppText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii } from '@/ui/tokens';

const SIZE = 72;
const ink = { size: 20, color: colors.brand };

interface DishPhotoProps {
  values: PictureAddresses & { name: string };
  onChange: (picture: PictureAddresses) => void;
  disabled: boolean;
}

/** The photo of a dish, beside its name and one tap from the camera. */
export function DishPhoto({ values, onChange, disabled }: DishPhotoProps) {
  const [opened, setOpened] = useState<'menu' | 'icons'>();
  const { action, pick } = usePhotoPick(onChange, { crop: [1, 1] });
  const close = () => setOpened(undefined);
  const hasPhoto = values.thumbnailUri !== '';
  const choice = (key: string, label: string, Icon: typeof Camera, onPress: () => unknown) => ({
    key,
    label,
    icon: <Icon {...ink} />,
    onPress: () => {
      close();
      onPress();
    },
  });
  return (
    <>
      <Tappable
        aria-label={hasPhoto ? 'Change menu item photo' : 'Add menu item photo'}
        {...opensDialog}
        disabled={disabled || action !== null}
        onPress={() => setOpened('menu')}
        style={styles.tile}
      >
        {action !== null ? (
          <SpinnerRing diameter={24} thickness={2} color={colors.brand} trackColor={colors.borderStrong} />
        ) : hasPhoto ? (
          <ProductPicture of={values} size={SIZE} />
        ) : (
          <View style={styles.empty}>
            <Camera size={24} color={colors.brand} />
            <AppText style={styles.label}>Photo</AppText>
          </View>
        )}
      </Tappable>
      <ChoiceMenu
        visible={opened === 'menu'}
        title="Menu item photo"
        closeName="Close"
        onClose={close}
        choices={[
          choice('camera', 'Take photo', Camera, () => pick('camera')),
          choice('library', 'Choose photo', ImageIcon, () => pick('library')),
          choice('icon', 'Icon', Shapes, () => setOpened('icons')),
          ...(hasPhoto
            ? [choice('remove', 'Remove', Trash2, () => onChange({ photoUri: '', thumbnailUri: '' }))]
            : []),
        ]}
      />
      <ProductIconPickerModal
        visible={opened === 'icons'}
        productName={values.name}
        selectedKey={productIconKeyFromUri(values.thumbnailUri)}
        busy={false}
        onSelect={(key) => {
          const uri = productIconUri(key);
          onChange({ photoUri: uri, thumbnailUri: uri });
          close();
        }}
        onClose={close}
      />
    </>
  );
}

const styles = StyleSheet.create({
  tile: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.lg,
    backgroundColor: colors.accentSoft,
    overflow: 'hidden',
  },
  empty: { alignItems: 'center', gap: 4 },
  label: { color: colors.brandDark, fontSize: fontSize.caption, fontWeight: fontWeight.semibold },
});

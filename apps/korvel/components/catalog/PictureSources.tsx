import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import Shapes from 'lucide-react-native/icons/shapes';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { productIconKeyFromUri } from '@/apps/korvel/services/catalog/productIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, spacing } from '@/ui/tokens';
import { ProductIconPickerModal } from './icons/ProductIconPickerModal';

export type PictureSource = 'camera' | 'library';

export interface PictureSourcesProps {
  of: { name: string; thumbnailUri?: string };
  onTake: (source: PictureSource) => void;
  onIcon: (key: string, close: () => void) => void;
  /** Where a picture is what the screen is for, the camera is its main button. */
  isMain?: boolean;
  busy?: string | null;
  disabled?: boolean;
  /** What else can be done about the picture. */
  children?: ReactNode;
}

/** The ways to a product's picture: taken, chosen, or one of the built-in icons. */
export function PictureSources({
  of,
  onTake,
  onIcon,
  isMain = false,
  busy,
  disabled = false,
  children,
}: PictureSourcesProps) {
  /** Whoever it was opened for gets the icon, also when another product has come up behind it. */
  const [choosing, setChoosing] = useState<Pick<PictureSourcesProps, 'of' | 'onIcon'>>();
  const close = () => setChoosing(undefined);
  const small = { compact: true, tone: 'secondary', disabled } as const;
  const ink = { size: 16, color: colors.brand };
  const camera = { label: 'Take photo', busy: busy === 'camera', onPress: () => onTake('camera') };
  return (
    <>
      {isMain ? (
        <KitButton {...camera} disabled={disabled} icon={<Camera size={18} color={colors.textOnBrand} />} />
      ) : null}
      <View style={[styles.buttons, isMain && styles.centered]}>
        {isMain ? null : <KitButton {...small} {...camera} icon={<Camera {...ink} />} />}
        <KitButton
          {...small}
          label="Choose file"
          icon={<ImageIcon {...ink} />}
          busy={busy === 'library'}
          onPress={() => onTake('library')}
        />
        <KitButton
          {...small}
          label="Icon"
          icon={<Shapes {...ink} />}
          onPress={() => setChoosing({ of, onIcon })}
        />
        {children}
      </View>
      <ProductIconPickerModal
        visible={choosing !== undefined}
        productName={choosing?.of.name}
        selectedKey={productIconKeyFromUri(choosing?.of.thumbnailUri)}
        busy={Boolean(busy)}
        onSelect={(key) => choosing?.onIcon(key, close)}
        onClose={close}
      />
    </>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  centered: { justifyContent: 'center' },
});

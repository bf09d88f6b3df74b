import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

export type PictureSource = 'camera' | 'library';

export interface PictureButtonsProps {
  onTake: (source: PictureSource) => void;
  /** The picture is what the screen is for: the camera is its main button. */
  isMain?: boolean;
  busy?: string | null;
  disabled?: boolean;
  /** More buttons for the picture. */
  children?: ReactNode;
}

/** The ways to a picture: taken now, or chosen from those that there are. */
export function PictureButtons({
  onTake,
  isMain = false,
  busy,
  disabled = false,
  children,
}: PictureButtonsProps) {
  const small = { compact: true, tone: 'secondary', disabled } as const;
  const ink = { size: 16, color: colors.brand };
  const camera = { label: 'Take photo', busy: busy === 'camera', onPress: () => onTake('camera') };
  return (
    <>
      {isMain ? (
        <KitButton {...camera} disabled={disabled} icon={<Camera size={18} color={colors.textOnBrand} />} />
      ) : null}
      <View style={[atoms.wrap, isMain && styles.centered]}>
        {isMain ? null : <KitButton {...small} {...camera} icon={<Camera {...ink} />} />}
        <KitButton
          {...small}
          label="Choose file"
          icon={<ImageIcon {...ink} />}
          busy={busy === 'library'}
          onPress={() => onTake('library')}
        />
        {children}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  centered: { justifyContent: 'center' },
});

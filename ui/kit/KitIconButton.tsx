import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable, type TappableProps } from '@/ui/Tappable';
import { colors, fontWeight, radii, sizing } from '@/ui/tokens';

export interface KitIconButtonProps extends Omit<TappableProps, 'children' | 'style'> {
  /** Tells those who hear the screen what the button does. */
  'aria-label': string;
  icon: ReactNode;
  /** The commonest act of its screen. */
  isFilled?: boolean;
  /** The number on its corner; nothing for zero. */
  count?: number;
}

/** A button for a line that has no room for words. */
export function KitIconButton({ icon, isFilled = false, count = 0, ...rest }: KitIconButtonProps) {
  return (
    <Tappable
      {...rest}
      hoveredStyle={isFilled ? styles.filledHovered : atoms.softer}
      style={[styles.button, isFilled && styles.filled, count > 0 && atoms.chosen]}
    >
      {icon}
      {count > 0 ? (
        <View style={styles.badge}>
          <AppText translate={false} style={styles.count}>
            {count}
          </AppText>
        </View>
      ) : null}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  button: {
    width: sizing.buttonHeight,
    height: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  filled: { borderColor: colors.brand, backgroundColor: colors.brand },
  filledHovered: { backgroundColor: colors.brandDark },
  badge: {
    position: 'absolute',
    top: -6,
    right: -6,
    minWidth: 20,
    height: 20,
    paddingHorizontal: 5,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.brand,
  },
  count: { color: colors.textOnBrand, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.bold },
});

/*
 * Draws a square or round box that is filled and shows a check mark while it is ticked. It keeps
 * no state and takes no presses.
 */
import Check from 'lucide-react-native/icons/check';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/ui/tokens';

export interface TickBoxProps {
  checked: boolean;
  /** For one choice among several. */
  round?: boolean;
  size?: number;
}

/** Draws only the picture: the row around it is the control. */
export function TickBox({ checked, round = false, size = 24 }: TickBoxProps) {
  // The parts follow the size: 24 gives a mark of 15 and, when round, a radius of 12. Without
  // `round` the corner stays at 7 whatever the size.
  return (
    <View
      style={[
        styles.box,
        { width: size, height: size },
        round && { borderRadius: size / 2 },
        checked && styles.checked,
      ]}
    >
      {checked ? <Check size={size * 0.625} color={colors.textOnBrand} strokeWidth={3} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 7,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  checked: { borderColor: colors.brand, backgroundColor: colors.brand },
});

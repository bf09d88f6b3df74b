import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, radii, sizing, spacing } from '@/ui/tokens';

export interface PaymentSelectorShellProps {
  selected: string;
  onSelect: (id: string) => void;
  methods?: ReadonlyArray<{ id: string; label: string }>;
  disabledMethods?: readonly string[];
}

const USUAL = [
  { id: 'cash', label: 'Cash' },
  { id: 'gcash', label: 'GCash' },
  { id: 'maya', label: 'Maya' },
  { id: 'qrph', label: 'QRPH' },
  { id: 'card', label: 'Card' },
  { id: 'utang', label: 'Utang' },
];

/** The first step of a payment where colours and icons would be too much. */
export function PaymentSelectorShell({
  selected,
  onSelect,
  methods = USUAL,
  disabledMethods = [],
}: PaymentSelectorShellProps) {
  return (
    <View style={atoms.wrap}>
      {methods.map(({ id, label }) => {
        const isDisabled = disabledMethods.includes(id);
        return (
          <Tappable
            key={id}
            {...markChosen(id === selected)}
            disabled={isDisabled}
            onPress={() => onSelect(id)}
            style={[
              styles.button,
              methods.length === 4 && styles.half,
              id === selected && atoms.chosen,
              isDisabled && styles.disabled,
            ]}
          >
            <AppText style={[atoms.semibold, id === selected && styles.chosenLabel]}>{label}</AppText>
          </Tappable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  button: {
    flexGrow: 1,
    minWidth: 96,
    minHeight: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  // A phone has room for three, and the fourth would stand alone.
  half: { flexBasis: '40%' },
  disabled: { opacity: 0.45 },
  chosenLabel: { color: colors.brandDark },
});

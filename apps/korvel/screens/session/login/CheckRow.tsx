import Check from 'lucide-react-native/icons/check';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';

export interface CheckRowProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

export function CheckRow({ label, checked, onChange }: CheckRowProps) {
  return (
    <Tappable
      role="checkbox"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      hitSlop={4}
      style={styles.row}
    >
      <View style={[styles.box, checked && styles.boxChecked]}>
        {checked ? <Check size={14} color={colors.textOnBrand} strokeWidth={3.2} /> : null}
      </View>
      <AppText style={styles.label}>{label}</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 36 },
  box: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 7,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  boxChecked: { borderColor: colors.brand, backgroundColor: colors.brand },
  label: { flexShrink: 1, fontSize: 14, lineHeight: 19 },
});

import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { spacing } from '@/ui/tokens';
import { TickBox } from './TickBox';

export interface CheckRowProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

export function CheckRow({ label, checked, onChange, disabled = false }: CheckRowProps) {
  return (
    <Tappable
      role="checkbox"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      disabled={disabled}
      hitSlop={4}
      style={[styles.row, disabled && styles.disabled]}
    >
      <TickBox checked={checked} size={22} />
      <AppText style={styles.label}>{label}</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 36 },
  disabled: { opacity: 0.55 },
  label: { flexShrink: 1, fontSize: 14, lineHeight: 19 },
});

import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { spacing } from '@/ui/tokens';
import { TickBox } from './TickBox';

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
      <TickBox checked={checked} size={22} />
      <AppText style={styles.label}>{label}</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 36 },
  label: { flexShrink: 1, fontSize: 14, lineHeight: 19 },
});

import { StyleSheet, View } from 'react-native';
import { ONCE_PAID } from '@/apps/korvel/screens/payroll/run/payRunWords';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

interface PayWarningsProps {
  row: PayRunRow;
  /** Which of these is being done. */
  action: string | null;
  /** Whoever was hired along the way is paid from that day on. */
  onStart?: (date: string) => void;
  /** To the hours of a day. */
  onCorrect?: (date: string) => void;
  onRevise?: () => void;
}

/** What somebody has to look at before this pay goes out, or after it did, each with what mends it. */
export function PayWarnings({ row, action, onStart, onCorrect, onRevise }: PayWarningsProps) {
  const warnings = row.warnings.filter(({ code }) => row.status !== 'paid' || ONCE_PAID.includes(code));
  return warnings.map(({ code, message, date }) => (
    <View key={code} style={styles.warning}>
      <AppText style={[atoms.fill, styles.text]}>{message}</AppText>
      {code === 'started_then' && date && onStart ? (
        <KitButton
          compact
          tone="secondary"
          label="Yes, pay from then on"
          busy={action === 'start'}
          onPress={() => onStart(date)}
        />
      ) : null}
      {date && code !== 'started_then' && onCorrect ? (
        <KitButton compact tone="secondary" label="Correct" onPress={() => onCorrect(date)} />
      ) : null}
      {code === 'earned_since' && onRevise ? (
        <KitButton compact tone="secondary" label="Revise" busy={action === 'revise'} onPress={onRevise} />
      ) : null}
    </View>
  ));
}

const styles = StyleSheet.create({
  warning: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.warningSoft,
  },
  text: { color: '#7A4100' },
});

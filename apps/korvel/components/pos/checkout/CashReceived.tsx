import { StyleSheet, View } from 'react-native';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import type { CashTender } from './useCashTender';

export interface CashReceivedProps {
  tender: CashTender;
  /** Bills, each a press. */
  bills: readonly number[];
  onBill: (bill: number) => void;
  exactLabel: string;
  hint?: string;
  billText?: (bill: number) => string;
}

/** The cash that a customer hands over, and what they get back. */
export function CashReceived({
  tender,
  bills,
  onBill,
  exactLabel,
  hint,
  billText = String,
}: CashReceivedProps) {
  const { cashInput, setCashInput, setExact, insufficient, change } = tender;
  const textOf = useKeyedText();
  const isLong = bills.length > 4;
  return (
    <View style={styles.column}>
      <TextField
        label="Amount Received"
        value={cashInput}
        onChangeText={setCashInput}
        placeholder="0.00"
        selectTextOnFocus
        inputMode="decimal"
        maxLength={10}
        hint={hint}
        aria-invalid={insufficient || undefined}
        left={
          <AppText translate={false} style={styles.peso}>
            ₱
          </AppText>
        }
        textStyle={[styles.typed, insufficient && styles.short]}
      />
      <View style={styles.bills}>
        {bills.map((bill) => (
          <Tappable key={bill} onPress={() => onBill(bill)} style={[styles.bill, isLong && styles.third]}>
            <AppText translate={false} style={styles.billText}>
              {billText(bill)}
            </AppText>
          </Tappable>
        ))}
        <Tappable onPress={setExact} style={[styles.bill, styles.exact, isLong && styles.third]}>
          <AppText style={[styles.billText, styles.exactText]}>{exactLabel}</AppText>
        </Tappable>
      </View>
      {cashInput ? (
        <View aria-live="polite" style={[styles.result, insufficient && styles.resultShort]}>
          <AppText translate={insufficient} style={[styles.resultLabel, insufficient && styles.short]}>
            {insufficient ? 'Insufficient' : textOf('change_due')}
          </AppText>
          <AppText
            translate={false}
            numberOfLines={1}
            adjustsFontSizeToFit
            style={[styles.resultAmount, insufficient && styles.short]}
          >
            {formatPeso(Math.abs(change))}
          </AppText>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.sm },
  peso: { color: colors.textMuted, fontSize: fontSize.title, lineHeight: 24 },
  typed: { fontSize: 22, fontWeight: fontWeight.semibold },
  short: { color: colors.danger },
  bills: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  bill: {
    flexGrow: 1,
    flexBasis: '20%',
    minHeight: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  third: { flexBasis: '30%' },
  exact: { flexBasis: '100%', borderColor: colors.brand, backgroundColor: colors.accentSoft },
  billText: { fontSize: fontSize.subtitle, fontWeight: fontWeight.semibold },
  exactText: { color: colors.brandDark },
  result: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.successSoft,
  },
  resultShort: { backgroundColor: colors.dangerSoft },
  resultLabel: { fontWeight: fontWeight.semibold, color: colors.brandDark },
  resultAmount: {
    flexShrink: 1,
    fontSize: 28,
    lineHeight: 36,
    fontWeight: fontWeight.bold,
    color: colors.brandDark,
    fontVariant: ['tabular-nums'],
  },
});

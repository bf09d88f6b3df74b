import { StyleSheet, View } from 'react-native';
import { writeAmount } from '@/apps/korvel/services/pos/cashTender';
import { type PaymentEntry, readCash } from '@/apps/korvel/services/pos/paymentEntry';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';

const BILLS = [50, 100, 200, 500, 1000];

export interface CashReceivedProps {
  due: number;
  entry: PaymentEntry;
  onEnter: (fields: Partial<PaymentEntry>) => void;
}

/** The cash that a customer hands over, and what they get back. It starts as exactly what is due. */
export function CashReceived({ due, entry, onEnter }: CashReceivedProps) {
  const exact = due.toFixed(2);
  const cashInput = entry.cash ?? exact;
  const { insufficient, change } = readCash(entry, due);
  const textOf = useKeyedText();
  return (
    <View style={styles.column}>
      <TextField
        label="Amount Received"
        value={cashInput}
        onChangeText={(cash) => onEnter({ cash: cash === exact ? undefined : cash })}
        placeholder="0.00"
        selectTextOnFocus
        inputMode="decimal"
        maxLength={10}
        aria-invalid={insufficient || undefined}
        left={
          <AppText translate={false} style={styles.peso}>
            ₱
          </AppText>
        }
        textStyle={[styles.typed, insufficient && styles.short]}
      />
      <View style={styles.bills}>
        {BILLS.map((bill) => (
          <Tappable key={bill} onPress={() => onEnter({ cash: writeAmount(bill) })} style={styles.bill}>
            <AppText translate={false} style={styles.billText}>
              {`₱${bill}`}
            </AppText>
          </Tappable>
        ))}
        <Tappable onPress={() => onEnter({ cash: undefined })} style={[styles.bill, styles.exact]}>
          <AppText style={[styles.billText, styles.exactText]}>Exact</AppText>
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
    flexBasis: '30%',
    minHeight: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  exact: { borderColor: colors.brand, backgroundColor: colors.accentSoft },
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

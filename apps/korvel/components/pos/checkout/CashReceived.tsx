/*
 * Takes the cash for a payment, by typing or by the keys drawn below the field, and shows the
 * change or what is still lacking. The parent owns the entry: typing, the Exact button and the
 * keys all go out through onEnter and come back as props. An undefined cash means that nobody has
 * entered anything, and the field then shows the exact amount due. readCash judges the entry at
 * each render, and its result decides the colours, the label and whether the rest can be put on
 * utang.
 */
import Delete from 'lucide-react-native/icons/delete';
import { StyleSheet, View } from 'react-native';
import { CASH_KEYS, type CashKey, pressCashKey } from '@/apps/korvel/services/pos/payments/cashTender';
import { type PaymentEntry, readCash } from '@/apps/korvel/services/pos/payments/paymentEntry';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import { hasKeyboard } from '@/platform/page/pageKeys';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { GuidedField } from '@/ui/context/GuidedField';
import { TextField } from '@/ui/forms/TextField';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface CashReceivedProps {
  due: number;
  entry: PaymentEntry;
  /**
   * Receives only the fields that change. A cash of undefined is a message too: it takes the entry
   * back to the exact amount.
   */
  onEnter: (fields: Partial<PaymentEntry>) => void;
  /** Called for the Enter key. */
  onSubmit?: () => void;
  /** Puts on utang what this much cash leaves open. */
  onOwe?: (cash: number) => void;
}

/** Phones on which the payment has to be drawn closer. */
export const SHORT_SCREEN = 700;

/**
 * Names for the keys whose face does not say what they do: one shows just "C", the other just an
 * icon. The remaining keys get undefined and are known by their own text.
 */
const NAMES: Partial<Record<CashKey, string>> = { clear: 'Clear', back: 'Backspace' };

/** The cash that a customer hands over, and what they get back. It starts as exactly what is due. */
export function CashReceived({ due, entry, onEnter, onSubmit, onOwe }: CashReceivedProps) {
  // Always two decimals, since this text is compared with what is typed: for a due of 150 it is
  // "150.00".
  const exact = due.toFixed(2);
  // Only undefined falls back to the exact amount. An empty text is kept, so somebody can clear
  // the field without the amount jumping back in. Typing "150.00" for a due of 150 is turned into
  // undefined again, whereas "150" stays as an entry.
  const cashInput = entry.cash ?? exact;
  // A negative change is the amount still lacking. The sign drives everything below: the label,
  // the colours and the utang button, while the figure itself is shown without its minus.
  const { insufficient, change } = readCash(entry, due);
  const textOf = useKeyedText();
  // Below 700 the keys shrink from 44 to 40 in minimum height; a window of exactly 700 keeps the
  // full size.
  const isShort = useWindowRoom().height < SHORT_SCREEN;
  // The utang button needs some cash as well as a shortfall. With 150 due and a change of -50, it
  // hands on 150 - 50 = 100 as the cash received. At a change of -150 nothing has been paid, so
  // the button is not offered. The guided field gets the entry as its value only when the cash
  // suffices, and undefined while it falls short. Keys work on entry.cash and not on the shown
  // text, so the first press after "150.00" starts from an empty text instead of adding to it.
  return (
    <View style={atoms.gapSm}>
      <View style={styles.row}>
        <View style={atoms.fill}>
          <TextField
            label="Amount Received"
            value={cashInput}
            onChangeText={(cash) => onEnter({ cash: cash === exact ? undefined : cash })}
            placeholder="0.00"
            selectTextOnFocus
            autoFocus={hasKeyboard()}
            onSubmitEditing={onSubmit}
            // The keys are below: the phone's own would lie over them.
            inputMode="none"
            maxLength={10}
            aria-invalid={insufficient || undefined}
            left={
              <AppText translate={false} style={styles.peso}>
                ₱
              </AppText>
            }
            textStyle={[styles.typed, insufficient && atoms.danger]}
          />
        </View>
        <Tappable
          disabled={entry.cash === undefined}
          onPress={() => onEnter({ cash: undefined })}
          style={styles.exact}
        >
          <AppText style={styles.exactText}>Exact</AppText>
        </Tappable>
      </View>
      <GuidedField target="pos:cash" isTapped value={change < 0 ? undefined : entry.cash} style={atoms.gapSm}>
        <View aria-live="polite" style={[styles.result, change < 0 && styles.resultShort]}>
          <AppText translate={change < 0} style={[styles.resultLabel, change < 0 && atoms.danger]}>
            {change < 0 ? 'Insufficient' : textOf('change_due')}
          </AppText>
          {onOwe && change < 0 && change > -due ? (
            <Tappable hitSlop={6} onPress={() => onOwe(roundMoney(due + change))} style={styles.owe}>
              <AppText style={styles.oweText}>Put on utang</AppText>
            </Tappable>
          ) : null}
          <AppText
            translate={false}
            numberOfLines={1}
            adjustsFontSizeToFit
            style={[styles.resultAmount, change < 0 && atoms.danger]}
          >
            {formatPeso(Math.abs(change))}
          </AppText>
        </View>
        <View style={styles.keys}>
          {CASH_KEYS.map((keys) => (
            <View key={keys[0]} style={styles.row}>
              {keys.map((key) => (
                <Tappable
                  key={key}
                  aria-label={NAMES[key]}
                  // The exact amount is a proposal: whoever counts begins anew.
                  onPress={() => onEnter({ cash: pressCashKey(entry.cash ?? '', key) })}
                  style={[styles.key, isShort && styles.lowKey, key.startsWith('+') && styles.bill]}
                >
                  {key === 'back' ? (
                    <Delete size={20} color={colors.text} />
                  ) : (
                    <AppText
                      translate={false}
                      style={[styles.keyText, key.startsWith('+') && styles.billText]}
                    >
                      {key === 'clear' ? 'C' : key}
                    </AppText>
                  )}
                </Tappable>
              ))}
            </View>
          ))}
        </View>
      </GuidedField>
    </View>
  );
}

/**
 * The 36 of the owe button's height and the 36 of resultAmount's line height belong together:
 * change one and the result row grows or shrinks when the button appears. Keys starting with "+"
 * get 1.25 shares of their row against 1 for the others, as their text is longer. Tabular figures
 * keep the digits of the change equally wide while it is updated.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  peso: { color: colors.textMuted, fontSize: fontSize.title, lineHeight: 24 },
  typed: { fontSize: 22, fontWeight: fontWeight.semibold },
  exact: {
    minWidth: 84,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.brand,
    backgroundColor: colors.accentSoft,
  },
  exactText: { color: colors.brandDark, fontWeight: fontWeight.semibold },
  keys: { gap: 6 },
  key: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  lowKey: { minHeight: 40 },
  bill: { flex: 1.25, borderColor: colors.borderStrong, backgroundColor: colors.accentSofter },
  keyText: { fontSize: 19, lineHeight: 24, fontWeight: fontWeight.semibold },
  billText: { fontSize: fontSize.body, color: colors.brandDark },
  result: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: 4,
    borderRadius: radii.md,
    backgroundColor: colors.successSoft,
  },
  resultShort: { backgroundColor: colors.dangerSoft },
  // The button is as high as the sum beside it: nothing below may move while somebody types.
  owe: {
    height: 36,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.brand,
    backgroundColor: colors.surface,
  },
  oweText: { color: colors.brandDark, fontWeight: fontWeight.semibold },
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

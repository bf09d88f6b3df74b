import { StyleSheet, View } from 'react-native';
import type { BillEntry } from '@/apps/korvel/offline/purchasing/billEntries';
import { paymentMethodLabel } from '@/apps/korvel/services/pos/payments/paymentMethods';
import { formatPeso } from '@/platform/values/money';
import { nearDayText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { fontWeight, spacing } from '@/ui/tokens';

/** What was paid of a bill: when, how and by whom. */
export function PaymentLines({ payments }: { payments: readonly BillEntry[] }) {
  const say = useVisibleText();
  return payments.map((entry) => (
    <View key={entry.id} style={styles.entry}>
      <AppText muted style={styles.day}>
        {nearDayText(entry.day)}
      </AppText>
      <AppText translate={false} style={atoms.fill}>
        {[entry.method && say(paymentMethodLabel(entry.method)), entry.reference, entry.note, entry.by]
          .filter(Boolean)
          .join(' · ')}
      </AppText>
      <AppText translate={false} style={styles.amount}>
        {formatPeso(entry.amount)}
      </AppText>
    </View>
  ));
}

const styles = StyleSheet.create({
  entry: { flexDirection: 'row', gap: spacing.sm, paddingVertical: 5 },
  day: { width: 54, fontSize: 12, lineHeight: 18 },
  amount: { fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});

import { StyleSheet, View } from 'react-native';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { readAmount } from '@/apps/korvel/services/pos/cashTender';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { CashReceived } from './CashReceived';
import { CheckoutPrintToggle } from './CheckoutPrintToggle';
import { PAYMENT_METHOD_TILES } from './PaymentMethodTile';
import { useCashTender } from './useCashTender';

const BILLS = [20, 50, 100, 200, 500, 1000];

export interface PaymentEntryPanelProps {
  total: number;
  method: PaymentMethodKey;
  onConfirm: (amount: number) => void;
  onBack: () => void;
}

/** The second step of a payment: how much the customer hands over. */
export function PaymentEntryPanel({ total, method, onConfirm, onBack }: PaymentEntryPanelProps) {
  const tender = useCashTender(total, method);
  const label = PAYMENT_METHOD_TILES.find((tile) => tile.method === method)?.label ?? method;
  return (
    <View style={styles.panel}>
      <CheckoutPrintToggle />
      <View style={styles.due}>
        <AppText style={styles.dueLabel}>Amount Payable</AppText>
        <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.dueAmount}>
          {formatPeso(total)}
        </AppText>
      </View>
      {method === 'cash' ? (
        <CashReceived
          tender={tender}
          bills={BILLS}
          onBill={(bill) => tender.setPreset(readAmount(tender.cashInput) + bill)}
          exactLabel="EXACT AMOUNT"
          hint="Type or select bill tendered"
        />
      ) : (
        <View style={styles.charge}>
          <AppText style={styles.chargeText}>
            {method === 'utang' ? 'Utang (charge to customer)' : label}
          </AppText>
          <AppText translate={false} style={styles.chargeText}>{` · ${formatPeso(total)}`}</AppText>
        </View>
      )}
      <KitButton
        label="Confirm Payment"
        disabled={!tender.canConfirm}
        onPress={() => onConfirm(tender.tendered)}
      />
      <KitButton label="Back" tone="secondary" onPress={onBack} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: spacing.md },
  due: {
    alignItems: 'center',
    padding: spacing.md,
    borderRadius: radii.lg,
    backgroundColor: colors.brandDark,
  },
  dueLabel: { color: colors.brandTextSoft, fontWeight: fontWeight.medium },
  dueAmount: {
    color: colors.textOnBrand,
    fontSize: 34,
    lineHeight: 42,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  charge: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    padding: spacing.lg,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  chargeText: { color: colors.brandDark, fontWeight: fontWeight.semibold },
});

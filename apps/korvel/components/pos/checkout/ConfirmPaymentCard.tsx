/*
 * Shows a whole sale for a last look before it is completed: items, sums, payment and customer. It
 * decides nothing itself: the sums arrive ready-made as props, and completing, cancelling or
 * changing the customer is handed back to the parent. Only the total of each line and the change
 * are worked out here. The parent also says through completing when the sale is under way, which
 * alters both buttons.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { PanelSection } from '@/apps/korvel/components/pos/PanelSection';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import type { CartLine, PaymentMethodKey } from '@/apps/korvel/offline/pos/records';
import { posCartLineKey } from '@/apps/korvel/services/pos/linePricing';
import { lineTotalOf } from '@/apps/korvel/services/sales/rules/transactionTotals';
import { formatPeso, roundMoney } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useKeyedText } from '@/ui/language/useVisibleText';
import { fontWeight, spacing } from '@/ui/tokens';
import { CustomerPickerSection } from './CustomerPickerSection';
import { PAYMENT_METHOD_TILES } from './PaymentMethodTile';

export interface ConfirmPaymentCardProps {
  cart: readonly CartLine[];
  subtotal: number;
  /**
   * Left out, it counts as 0, and the discount row is still handed that amount.
   */
  discountTotal?: number;
  total: number;
  method: PaymentMethodKey;
  /**
   * Read only when the method is cash; other methods show neither this nor any change.
   */
  tendered: number;
  selectedCustomer?: Customer | null;
  /**
   * Receives undefined when no customer is to be attached.
   */
  onCustomerChange: (customer: Customer | undefined) => void;
  businessId: string;
  branchId: string;
  onComplete: () => void;
  onCancel: () => void;
  /**
   * While true, the main button is busy and reads "Processing…", and Cancel is disabled so that
   * nobody leaves in the middle of a sale.
   */
  completing: boolean;
}

/** The last step of a payment: one look at everything. */
export function ConfirmPaymentCard(props: ConfirmPaymentCardProps) {
  const { cart, subtotal, discountTotal = 0, total, method, tendered, completing } = props;
  const textOf = useKeyedText();
  // The function runs only on the first render, so the time shown is when the card was opened. A
  // plain new Date() in the body would move on with each render.
  const [openedAt] = useState(() => new Date().toISOString());
  // A method without a tile is shown by its bare key, so the row is not left empty. For cash, 500
  // tendered on a total of 342.50 gives a change of 157.50. The difference goes through roundMoney
  // because subtracting decimals can leave a tiny remainder: in floating point, 0.3 - 0.1 is not
  // exactly 0.2.
  return (
    <View style={styles.card}>
      <View>
        <AppText variant="title">Confirm Payment</AppText>
        <AppText translate={false} muted>
          {saleTimeText(openedAt).join(' · ')}
        </AppText>
      </View>
      <ScrollView style={styles.scroller} contentContainerStyle={styles.sections}>
        <PanelSection title="Items">
          {cart.map((line) => (
            <View key={posCartLineKey(line)} style={styles.line}>
              <AppText translate={false} numberOfLines={1} style={styles.name}>
                {line.name}
              </AppText>
              <AppText translate={false} muted>{`×${line.qty}`}</AppText>
              <AppText translate={false} style={styles.amount}>
                {formatPeso(lineTotalOf(line))}
              </AppText>
            </View>
          ))}
        </PanelSection>
        <View style={styles.section}>
          <AmountRow label="Subtotal" amount={subtotal} />
          <AmountRow label="Discount" amount={discountTotal} tone="less" />
          <AmountRow label="TOTAL" amount={total} tone="total" />
        </View>
        <PanelSection title="Payment">
          <View style={styles.line}>
            <AppText muted style={styles.name}>
              Method
            </AppText>
            <AppText style={styles.amount}>
              {PAYMENT_METHOD_TILES.find((tile) => tile.method === method)?.label ?? method}
            </AppText>
          </View>
          {method === 'cash' ? (
            <>
              <AmountRow label="Tendered" amount={tendered} />
              <AmountRow
                translate={false}
                label={textOf('change_due')}
                amount={roundMoney(tendered - total)}
                tone="total"
              />
            </>
          ) : null}
        </PanelSection>
        <PanelSection title="Customer">
          <CustomerPickerSection
            selected={props.selectedCustomer}
            total={total}
            onSelect={props.onCustomerChange}
            businessId={props.businessId}
            branchId={props.branchId}
          />
        </PanelSection>
      </ScrollView>
      <KitButton
        label={completing ? 'Processing…' : 'Complete Sale'}
        busy={completing}
        onPress={props.onComplete}
      />
      <KitButton label="Cancel" tone="secondary" disabled={completing} onPress={props.onCancel} />
    </View>
  );
}

/**
 * The card and the scroller may both shrink, and the scroller does not grow. A short sale
 * therefore takes only the height it needs, while a long one scrolls and leaves room for the
 * buttons. The name takes the free width and may shrink to 0, so a long one is cut off before it
 * pushes out the quantity and the amount.
 */
const styles = StyleSheet.create({
  card: { flexShrink: 1, gap: spacing.md },
  scroller: { flexGrow: 0, flexShrink: 1 },
  sections: { gap: spacing.lg },
  section: { gap: spacing.xs },
  line: { flexDirection: 'row', gap: spacing.sm },
  name: { flex: 1, minWidth: 0 },
  amount: { fontWeight: fontWeight.medium, fontVariant: ['tabular-nums'] },
});

/*
 * Lays out the last step of a sale and decides whether it may be completed. The cart, totals,
 * discount, customer and payment method come in as props, and changes to them go back through
 * callbacks, so the caller owns the sale. The one thing kept on this side is the tender from
 * useCashTender, which the cash section and the confirm button share. A press on that button sends
 * the tendered amount up, provided that nothing in isBlocked holds it back.
 */
import { StyleSheet, View } from 'react-native';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { PanelSection } from '@/apps/korvel/components/pos/PanelSection';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { Customer } from '@/apps/korvel/offline/customers/records';
import type {
  CartLine,
  OrderType,
  PaymentMethodKey,
  PosDiscount,
  SaleTotals,
} from '@/apps/korvel/offline/pos/records';
import { lacksIdNumber } from '@/apps/korvel/services/pos/discountChoice';
import type {
  MemberDiscountPatch,
  MemberDiscountPolicy,
} from '@/apps/korvel/services/pos/memberDiscountPolicyService';
import type { IssueReportContext } from '@/apps/korvel/services/support/issueReports';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { CashReceived } from './CashReceived';
import { CheckoutPrintToggle } from './CheckoutPrintToggle';
import { CustomerPickerSection } from './CustomerPickerSection';
import { DiscountSection } from './DiscountSection';
import { PAYMENT_METHOD_TILES, PaymentMethodTile } from './PaymentMethodTile';
import { PaymentSelectorShell } from './PaymentSelectorShell';
import { useCashTender } from './useCashTender';

/**
 * Whole pesos, each shown as a key such as ₱100, with tender.setPreset handling the press. For a
 * total of 123.45, ₱100 is insufficient and ₱500 leaves 376.55 in change.
 */
const BILLS = [100, 200, 500, 1000];

/**
 * The selector's id is cast back to OrderType unchecked, so each id here must be a real order
 * type. The label is only what the cashier reads: "Cashier" still reports dine_in.
 */
const ORDER_TYPES: Array<{ id: OrderType; label: string }> = [
  { id: 'dine_in', label: 'Cashier' },
  { id: 'take_out', label: 'Take Out' },
  { id: 'delivery', label: 'Delivery' },
];

/**
 * Amounts arrive worked out and are shown as given. Nothing here adds them up, so the caller must
 * keep total in step with the subtotal, discount, service charge and tax.
 */
export interface PosCheckoutPanelProps extends Omit<SaleTotals, 'serviceChargeRate' | 'taxRate'> {
  cart: readonly CartLine[];
  discount?: PosDiscount;
  /**
   * Undefined stands for a sale without a discount.
   */
  onChangeDiscount: (discount: PosDiscount | undefined) => void;
  memberEligible?: boolean;
  memberPolicy?: MemberDiscountPolicy;
  onSaveMemberPolicy?: (patch: MemberDiscountPatch) => Promise<unknown>;
  /**
   * Left out, it hides the order type section; orderType must be given all the same.
   */
  showOrderType?: boolean;
  orderType: OrderType;
  onSelectOrderType: (orderType: OrderType) => void;
  /**
   * Should be one of enabledPaymentMethods. That list only filters the tiles, while this value
   * decides which payment section appears and what blocks the sale.
   */
  method: PaymentMethodKey;
  onSelectMethod: (method: PaymentMethodKey) => void;
  enabledPaymentMethods: readonly PaymentMethodKey[];
  selectedCustomer?: Customer | null;
  onCustomerChange: (customer: Customer | undefined) => void;
  businessId: string;
  branchId: string;
  checkoutError?: UserFacingError | null;
  onDismissError: () => void;
  reportContext?: IssueReportContext;
  completing: boolean;
  /**
   * Receives what was tendered, which for cash may be more than the total: 500 on a sale of
   * 123.45. A GCash sale of the same total reports 123.45.
   */
  onCheckout: (amount: number) => void;
  onHoldSale: () => void;
  onClearCart: () => void;
}

/** What a discount is, beside its name: "(Senior 20%)". */
function describeDiscount(discount: PosDiscount | undefined, policyName: string | undefined): string {
  // The discount row depends on discountTotal alone, so it can ask for a description when no
  // discount is set.
  if (!discount) return '';
  const { type, kind, name, rate } = discount;
  // Handled first because the names below have no entry for manual. An empty name falls back as a
  // missing one does: a percentage of 15 without a name reads "(Manual 15%)", and a fixed one
  // "(Manual fixed)".
  if (type === 'manual') return `(${name || 'Manual'} ${kind === 'percentage' ? `${rate ?? 0}%` : 'fixed'})`;
  // Senior and PWD may carry their own name on the discount, a preset takes the policy's name, and
  // member keeps its fixed word.
  const names = {
    senior: name || 'Senior',
    pwd: name || 'PWD',
    member: 'Member',
    preset: policyName || 'Preset',
  };
  // A missing rate reads as 10% here, against 0% for a manual percentage. This is label text only;
  // the amount beside it comes from discountTotal.
  return `(${names[type]} ${rate ?? 10}%)`;
}

/** Everything between a full cart and a paid one, for one tender. */
export function PosCheckoutPanel(props: PosCheckoutPanelProps) {
  const { cart, total, discount, memberPolicy, method, selectedCustomer, checkoutError, completing } = props;
  const { businessId, branchId } = props;
  const say = useVisibleText();
  // Called for each method, not just cash, because the button reads canConfirm and tendered
  // whichever is chosen. With GCash it can confirm at once, with the total as the tendered amount.
  const tender = useCashTender(total, method);
  const isEmpty = cart.length === 0;
  // The utang tile is disabled without a customer, but the customer can be removed after utang was
  // chosen. This check still holds the sale back then.
  const lacksCustomer = method === 'utang' && !selectedCustomer;
  // Any one of the four is enough to disable the button. A senior discount whose card number is
  // blank blocks even a GCash sale, while a sale with no discount passes that check.
  const isBlocked = isEmpty || !tender.canConfirm || lacksCustomer || lacksIdNumber(discount);
  // Technical details mark the error as a system issue; without them it is something the user can
  // act on. The card gets this kind after the error's own fields are spread, so it overrides a
  // kind among them.
  const errorKind = checkoutError?.technicalDetails ? 'SYSTEM_ISSUE' : 'USER_ACTION_NEEDED';

  // Discount, service charge and tax rows appear only above zero, while the subtotal and total
  // stay. The utang line drops a missing customer name, giving "Utang · ₱123.45" instead of a
  // dangling dash. Hold Sale and Clear depend on the cart alone, so a sale that still lacks cash,
  // a customer or a card number can be set aside.
  return (
    <View style={styles.panel}>
      <CheckoutPrintToggle />
      {checkoutError ? (
        <UserFacingErrorCard
          {...checkoutError}
          kind={errorKind}
          reportContext={props.reportContext}
          onDismiss={props.onDismissError}
        />
      ) : null}
      <PanelSection title="Customer">
        <CustomerPickerSection
          selected={selectedCustomer}
          total={total}
          onSelect={props.onCustomerChange}
          businessId={businessId}
          branchId={branchId}
        />
      </PanelSection>
      {props.showOrderType ? (
        <PanelSection title="Order Type">
          <PaymentSelectorShell
            methods={ORDER_TYPES}
            selected={props.orderType}
            onSelect={(id) => props.onSelectOrderType(id as OrderType)}
          />
        </PanelSection>
      ) : null}
      <PanelSection title="Discount">
        <DiscountSection
          discount={discount}
          discountTotal={props.discountTotal}
          onChange={props.onChangeDiscount}
          memberEligible={props.memberEligible}
          memberPolicy={memberPolicy}
          subtotal={props.subtotal}
          onSaveMemberPolicy={props.onSaveMemberPolicy}
        />
      </PanelSection>
      <PanelSection title="Payment Method">
        <View style={styles.tiles}>
          {PAYMENT_METHOD_TILES.filter((tile) => props.enabledPaymentMethods.includes(tile.method)).map(
            (tile) => (
              <PaymentMethodTile
                key={tile.method}
                method={tile.method}
                label={tile.label}
                active={tile.method === method}
                disabled={tile.method === 'utang' && !selectedCustomer}
                onPress={() => props.onSelectMethod(tile.method)}
              />
            ),
          )}
        </View>
        {selectedCustomer ? null : (
          <AppText muted variant="caption">
            Utang needs an attached customer.
          </AppText>
        )}
      </PanelSection>
      {method === 'cash' ? (
        <CashReceived
          tender={tender}
          bills={BILLS}
          billText={(bill) => `₱${bill}`}
          onBill={tender.setPreset}
          exactLabel="Exact"
        />
      ) : (
        <View style={styles.charge}>
          <AppText translate={false} style={styles.chargeText}>
            {method === 'utang'
              ? [
                  [say('Utang'), selectedCustomer?.customerName].filter(Boolean).join(' — '),
                  formatPeso(total),
                ].join(' · ')
              : `${say('Amount to charge')} · ${formatPeso(total)}`}
          </AppText>
        </View>
      )}
      <View style={styles.totals}>
        <AmountRow label="Subtotal" amount={props.subtotal} />
        {props.discountTotal > 0 ? (
          <AmountRow
            translate={false}
            tone="less"
            label={`${say('Discount')} ${describeDiscount(discount, memberPolicy?.name)}`}
            amount={props.discountTotal}
          />
        ) : null}
        {props.serviceChargeTotal > 0 ? (
          <AmountRow label={props.serviceChargeName} amount={props.serviceChargeTotal} />
        ) : null}
        {props.taxTotal > 0 ? (
          <AmountRow
            translate={false}
            label={`${props.taxName}${props.taxInclusive ? ` ${say('(included)')}` : ''}`}
            amount={props.taxTotal}
          />
        ) : null}
        <AmountRow label="TOTAL" amount={total} tone="total" />
      </View>
      <KitButton
        label={completing ? 'Processing…' : `${say('Complete Payment')} · ${formatPeso(total)}`}
        busy={completing}
        disabled={isBlocked}
        onPress={() => props.onCheckout(tender.tendered)}
        style={styles.confirm}
      />
      {isEmpty ? (
        <AppText muted variant="caption" style={styles.centered}>
          Add at least one product before checking out.
        </AppText>
      ) : null}
      <View style={styles.tiles}>
        <KitButton
          tone="secondary"
          label="Hold Sale"
          disabled={isEmpty}
          onPress={props.onHoldSale}
          style={styles.half}
        />
        <KitButton
          tone="secondary"
          label="Clear"
          disabled={isEmpty}
          onPress={props.onClearCart}
          style={styles.half}
        />
      </View>
    </View>
  );
}

/**
 * The half style starts two buttons at 40% each, which leaves room for the gap in a wrapping row;
 * growth then fills the rest. A basis of 50% plus the gap would push the second button onto its
 * own line.
 */
const styles = StyleSheet.create({
  panel: { gap: spacing.lg },
  section: { gap: spacing.sm },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  charge: { padding: spacing.lg, borderRadius: radii.md, backgroundColor: colors.accentSoft },
  chargeText: { color: colors.brandDark, fontWeight: fontWeight.semibold, textAlign: 'center' },
  totals: {
    gap: spacing.xs,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  confirm: { minHeight: 56 },
  centered: { textAlign: 'center' },
  half: { flexGrow: 1, flexBasis: '40%' },
});

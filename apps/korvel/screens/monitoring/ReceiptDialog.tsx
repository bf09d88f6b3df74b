import { StyleSheet, View } from 'react-native';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { AmountRow } from '@/apps/korvel/components/pos/AmountRow';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { countAlike } from '@/apps/korvel/offline/pos/alikeGoods';
import type { SaleTransaction, TransactionPayment } from '@/apps/korvel/offline/sales/types';
import { EntryChip } from '@/apps/korvel/screens/sales/entryLook';
import { sayNameInTrail } from '@/apps/korvel/services/customers/nameInTrail';
import { terminalLabel } from '@/apps/korvel/services/orders/rows/orderRow';
import { toldOrderType } from '@/apps/korvel/services/pos/orderTypes';
import { discountLabelOf, ORDER_TYPE_LABELS, tendersOf } from '@/apps/korvel/services/printing/saleReceipt';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, formatPrice } from '@/platform/values/money';
import { sayName, sayOnPaper } from '@/platform/values/sayOnPaper';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';
import { colors, radii, spacing } from '@/ui/tokens';

const TIERS: Readonly<Record<string, string>> = { wholesale: 'Wholesale', dealer: 'Dealer' };
/** Money that isn't there yet, or never will be. */
const STATES: Readonly<Partial<Record<TransactionPayment['status'], string>>> = {
  pending: 'Pending',
  failed: 'Failed',
};

export interface ReceiptDialogProps {
  sale: SaleTransaction;
  branchName: string;
  onClose: () => void;
}

/** One receipt as its till recorded it. Nothing can be changed here. */
export function ReceiptDialog({ sale, branchName, onClose }: ReceiptDialogProps) {
  const say = useVisibleText();
  const isVoided = sale.status === 'voided';
  const refunded = sale.refundedTotal ?? 0;
  const orderType = toldOrderType(useBusinessWorkspace().vertical.id, sale.orderType);
  const facts: Array<[label: string, value: string | undefined]> = [
    ['Date & time', wholeTimeText(sale.createdAt)],
    ['Transaction', sale.transactionNumber],
    ['Processed at branch', sale.branchName ?? branchName],
    ['POS / cashier box', terminalLabel(sale.sourceDeviceLabel)],
    ['Processed by', sale.rewardClaim?.processedByName ?? sale.cashierName ?? say('Cashier not recorded')],
    [
      'Customer',
      [sayNameInTrail(sale.customerName ?? '', say), say(TIERS[sale.customerPriceTier ?? ''] ?? '')]
        .filter(Boolean)
        .join(' · '),
    ],
    ['Order Type', orderType && say(ORDER_TYPE_LABELS[orderType])],
  ];
  return (
    <DetailsDialog title={sale.receiptNumber} subtitle="Read-only receipt" name="Receipt" onClose={onClose}>
      <View style={atoms.wrap}>
        <EntryChip entry={{ ...sale, ledgerEntryKind: 'sale' }} />
      </View>
      {isVoided ? (
        <View style={styles.voided}>
          <AppText style={[atoms.danger, atoms.bold]}>This transaction was voided</AppText>
          {sale.voidedAt ? <AppText translate="dates">{wholeTimeText(sale.voidedAt)}</AppText> : null}
          <AppText>
            {fillText('Reason: {reason}', { reason: say(sale.voidReason ?? 'No reason recorded') })}
          </AppText>
          <AppText>
            {fillText('Authorized by: {name}', {
              name: say(sale.authorizedBy ?? sale.sentBy?.name ?? 'Not recorded'),
            })}
          </AppText>
        </View>
      ) : null}
      <View style={atoms.gapSm}>
        <FactList facts={facts} />
      </View>
      <View style={atoms.gapSm}>
        <AppText role="heading" style={[atoms.bold, isVoided && atoms.danger]}>
          {isVoided
            ? 'Voided sale items'
            : sale.transactionKind === 'reward_claim'
              ? 'Claimed reward'
              : 'Sold items'}
        </AppText>
        {countAlike(sale.items).map(({ id, name, qty, price, lineTotal, customerPriceTier = '', note }) => (
          <View key={id} style={atoms.rowMd}>
            <View style={atoms.words}>
              <AppText translate={false} style={atoms.semibold}>
                {sayName(name)}
              </AppText>
              <AppText translate={false} muted variant="caption">
                {[`${qty} × ${formatPrice(price)}`, say(TIERS[customerPriceTier] ?? ''), sayName(note ?? '')]
                  .filter(Boolean)
                  .join(' · ')}
              </AppText>
            </View>
            <AppText translate={false}>{formatPeso(isVoided ? -lineTotal : lineTotal)}</AppText>
          </View>
        ))}
      </View>
      <View style={atoms.gapXs}>
        <AppText role="heading" style={atoms.bold}>
          Receipt totals
        </AppText>
        <AmountRow label="Subtotal" amount={sale.subtotal} />
        {sale.discountTotal > 0 ? (
          <AmountRow label={discountLabelOf(sale)} tone="less" amount={sale.discountTotal} />
        ) : null}
        {sale.serviceChargeTotal > 0 ? (
          <AmountRow label={sale.serviceChargeName || 'Service charge'} amount={sale.serviceChargeTotal} />
        ) : null}
        {sale.taxTotal > 0 ? <AmountRow label="Tax" amount={sale.taxTotal} /> : null}
        <AmountRow
          label={isVoided ? 'Voided total' : 'Total'}
          tone="total"
          amount={isVoided ? -sale.total : sale.total}
        />
        {refunded > 0 ? <AmountRow label="Refunded" tone="less" amount={refunded} /> : null}
        {sale.amountTendered !== undefined ? (
          <AmountRow label="Amount tendered" amount={sale.amountTendered} />
        ) : null}
        {sale.changeGiven !== undefined ? (
          <AmountRow translate={false} label={sayOnPaper('Change')} amount={sale.changeGiven} />
        ) : null}
      </View>
      <View style={atoms.gapXs}>
        <AppText role="heading" style={atoms.bold}>
          Payment details
        </AppText>
        {sale.payments.length === 0 ? <AppText muted>No payment tender recorded.</AppText> : null}
        {tendersOf(sale).map(({ key, label, amount, reference }, index) => (
          <AmountRow
            key={key}
            translate={false}
            label={[say(label), say(STATES[sale.payments[index]?.status ?? 'confirmed'] ?? ''), reference]
              .filter(Boolean)
              .join(' · ')}
            amount={amount}
          />
        ))}
      </View>
      {sale.note ? (
        <View>
          <AppText role="heading" style={atoms.bold}>
            Receipt note
          </AppText>
          <AppText translate={false}>{sayName(sale.note)}</AppText>
        </View>
      ) : null}
    </DetailsDialog>
  );
}

const styles = StyleSheet.create({
  voided: { gap: 2, padding: spacing.md, borderRadius: radii.md, backgroundColor: colors.dangerSoft },
});

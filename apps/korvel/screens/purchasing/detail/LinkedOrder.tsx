import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { OrderPaymentDialog } from '@/apps/korvel/components/orders/OrderPaymentDialog';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type {
  CustomerAllocation,
  PurchaseOrder,
  PurchaseOrderItem,
} from '@/apps/korvel/offline/purchasing/types';
import { quantityText } from '@/apps/korvel/screens/purchasing/orders/orderLook';
import {
  documentSaleOfOrder,
  openSaleDocument,
  saleDocumentsFor,
} from '@/apps/korvel/services/hardware/orderDocuments';
import {
  type AdvanceOrderDocumentKind,
  advanceOrderDocumentOf,
} from '@/apps/korvel/services/orders/papers/advanceOrderPapers';
import { reprintReceiptAsync } from '@/apps/korvel/services/printing/receiptPrinting';
import { findLinkedOrder, type LinkedOrderView } from '@/apps/korvel/services/purchasing/linkedOrder';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { CENTAVO_TOLERANCE, formatPeso, formatPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { FactList } from '@/ui/lists/FactList';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const ORDER_PAPERS: ReadonlyArray<{ kind: AdvanceOrderDocumentKind; title: string }> = [
  { kind: 'details', title: 'Order Details' },
  { kind: 'billing', title: 'Billing Statement' },
  { kind: 'receipt', title: 'Payment Receipt' },
];

const TINTS = { 'Fully paid': '#E8FBEF', 'Partially paid': '#FBF0E2', Unpaid: '#FEECEC' } as const;

interface LinkedOrderProps {
  po: PurchaseOrder;
  item: PurchaseOrderItem;
  allocation: CustomerAllocation;
  onClose: () => void;
}

/** The customer's order that the goods were bought for. */
export function LinkedOrder({ po, item, allocation, onClose }: LinkedOrderProps) {
  const scope = { businessId: po.businessId, branchId: po.branchId };
  const { value, state } = useLoaded({
    of: [scope, allocation.id],
    domains: ['operations', 'transactions'],
    load: () => findLinkedOrder(scope, allocation, item),
  });
  if (value) return <FoundOrder view={value} item={item} onClose={onClose} />;
  return (
    <KeyboardSafeFormModal visible title="Order details" onClose={onClose} preferredHeight="content">
      {state === 'loading' ? (
        <LoadingSpinner />
      ) : (
        <KitEmptyState
          title="Linked order unavailable"
          subtitle="The referenced order is not stored on this device yet."
        />
      )}
    </KeyboardSafeFormModal>
  );
}

function FoundOrder({
  view,
  item,
  onClose,
}: Pick<LinkedOrderProps, 'item' | 'onClose'> & { view: LinkedOrderView }) {
  const { order, sale, number, balance } = view;
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const [open, setOpen] = useState<'papers' | 'pay'>();
  const [paper, setPaper] = useState<{ title: string; html: string }>();
  const { action, act } = useAction<'paper'>(sayFailure('Error'));
  const close = () => setOpen(undefined);
  const make = (work: () => Promise<{ title: string; html: string } | undefined>) => () => {
    close();
    void act('paper', async () => setPaper(await work()));
  };

  const { value: sold } = useLoaded({
    of: vertical.hasSaleDocuments ? [businessId, branchId, number] : undefined,
    by: balance,
    async load() {
      const whole = order ? await documentSaleOfOrder({ businessId, branchId, orderId: order.id }) : sale;
      return whole && { whole, documents: await saleDocumentsFor(whole) };
    },
  });
  const papers = order
    ? ORDER_PAPERS.map(({ kind, title }) => ({
        key: kind,
        label: title,
        onPress: make(() => advanceOrderDocumentOf(order, kind)),
      }))
    : sale
      ? [
          {
            key: 'thermal',
            label: 'Thermal Receipt',
            onPress: make(async () => {
              const place = { businessId, branchId, businessVertical: vertical.id };
              const { printed, message } = await reprintReceiptAsync(sale, place);
              if (!printed) throw new UserActionError(message || 'Receipt was not printed.');
              return undefined;
            }),
          },
        ]
      : [];

  return (
    <KeyboardSafeFormModal
      visible
      title={fillText('Order details · {number}', { number })}
      subtitle={fillText('Referenced item · {product}', { product: item.productName })}
      onClose={onClose}
      preferredHeight="content"
      footer={
        <View style={atoms.row}>
          <KitButton
            tone="secondary"
            label="Docs"
            accessibilityLabel="Open documents"
            busy={action !== null}
            onPress={() => setOpen('papers')}
            style={atoms.grow}
          />
          {order && balance > CENTAVO_TOLERANCE ? (
            <KitButton
              label="Pay Balance"
              accessibilityLabel={fillText('Pay balance {amount}', { amount: formatPeso(balance) })}
              onPress={() => setOpen('pay')}
              style={atoms.grow}
            />
          ) : null}
        </View>
      }
    >
      <FactList
        facts={[
          ['Customer', view.customerName],
          ['Status', view.status.replaceAll('_', ' ')],
        ]}
      />
      <View style={[styles.payment, { backgroundColor: TINTS[view.paymentStatus] }]}>
        <AppText style={styles.state}>{view.paymentStatus}</AppText>
        <AppText>{fillText('Paid {amount}', { amount: formatPeso(view.collected) })}</AppText>
        <AppText>{fillText('Balance {amount}', { amount: formatPeso(balance) })}</AppText>
      </View>
      {view.lines.map(({ id, name, note, quantity, price }) => (
        <KitListRow
          key={id}
          translate={false}
          title={name}
          subtitle={note}
          right={`${quantityText(quantity)} × ${formatPrice(price)}`}
        />
      ))}
      <FactList facts={[['Total', formatPeso(view.total)]]} />
      <ChoiceMenu
        visible={open === 'papers'}
        title="Choose a document to preview, edit, or reprint."
        closeName="Close documents"
        choices={[
          ...(sold
            ? sold.documents.map(({ kind, label }) => ({
                key: `sale-${kind}`,
                label,
                onPress: make(async () => ({ title: label, html: await openSaleDocument(sold.whole, kind) })),
              }))
            : []),
          ...papers,
        ]}
        onClose={close}
      />
      {open === 'pay' && order ? (
        <OrderPaymentDialog title="Pay order balance" order={order} onClose={close} />
      ) : null}
      <HtmlDocumentPreviewModal
        visible={paper !== undefined}
        editable
        shareEnabled
        title={paper?.title ?? 'Document Preview'}
        html={paper?.html ?? ''}
        onClose={() => setPaper(undefined)}
      />
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  payment: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  state: { flexGrow: 1, fontWeight: fontWeight.bold },
});

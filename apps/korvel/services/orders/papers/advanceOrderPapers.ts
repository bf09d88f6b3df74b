import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import { isFoodService } from '@/apps/korvel/services/pos/orderTypes';
import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { printBluetoothText } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { sayOnPaper as say } from '@/platform/values/sayOnPaper';
import {
  clockOnPaper,
  dayOnPaper,
  momentOnPaper,
  type OrderPaper,
  orderedGoods,
  orderPaperHtml,
  orderSlipText,
} from './orderPaper';

export type AdvanceOrderDocumentKind = 'billing' | 'receipt' | 'details';

const TITLES: Readonly<Record<AdvanceOrderDocumentKind, string>> = {
  billing: 'Advance Order Billing Statement',
  receipt: 'Advance Order Sales Receipt',
  details: 'Advance Order Details',
};

/** A statement while something is owed, a receipt once all of it is paid. */
const documentKindOf = ({ balanceDue }: AdvanceOrder): AdvanceOrderDocumentKind =>
  balanceDue > 0 ? 'billing' : 'receipt';

function paperOf(order: AdvanceOrder, kind: AdvanceOrderDocumentKind): OrderPaper {
  const isDelivery = order.fulfillmentType === 'delivery';
  const isCooked = isFoodService(order.vertical);
  const charges = order.additionalCharges.filter(({ isDeposit }) => !isDeposit);
  return {
    businessId: order.businessId,
    branchId: order.branchId,
    id: order.id,
    kind: `advance-${kind}`,
    title: say(TITLES[kind]),
    slipTitle: say(order.balanceDue > 0 ? 'Billing Statement' : 'Sales Receipt').toUpperCase(),
    number: order.orderNumber,
    customerName: order.customerName,
    customerPhone: order.customerPhone,
    facts: [
      {
        label: isDelivery ? 'Delivery' : 'Pickup',
        value: `${dayOnPaper(order.readyAt)}, ${clockOnPaper(order.readyAt)}`,
      },
      { label: 'Ordered', value: dayOnPaper(order.createdAt), isOnSlip: false },
      ...(isDelivery ? [{ label: 'Delivery address', value: order.deliveryAddress }] : []),
      ...(isCooked
        ? [{ label: 'Kitchen prep', value: momentOnPaper(order.kitchenPrepAt), isOnSlip: false }]
        : []),
    ],
    lines: [
      ...orderedGoods(order, 'pc'),
      ...charges.map(({ label, amount }) => ({ name: label, quantity: 1, unit: '', price: amount, amount })),
    ],
    discount: order.discountTotal,
    total: order.total,
    returned: order.returnedWorth,
    paid: order.paidAmount,
    balance: order.balanceDue,
    payments: order.payments,
    notes: order.note,
  };
}

const profileOf = ({ businessId, branchId }: AdvanceOrder) => getBranchReceiptProfile(businessId, branchId);

const advanceOrderDocumentHtml = (
  order: AdvanceOrder,
  kind: AdvanceOrderDocumentKind,
  profile: Partial<BusinessProfile> = {},
): string => orderPaperHtml(paperOf(order, kind), profile);

/** Makes the paper, to be looked at before it is printed. */
export const advanceOrderDocumentOf = async (
  order: AdvanceOrder,
  kind: AdvanceOrderDocumentKind = documentKindOf(order),
): Promise<{ title: string; html: string }> => ({
  title: say(TITLES[kind]),
  html: advanceOrderDocumentHtml(order, kind, await profileOf(order)),
});

export const shareAdvanceOrderDocument = async (order: AdvanceOrder): Promise<void> =>
  exportHtmlPdf(`advance-order-${order.orderNumber}`, (await advanceOrderDocumentOf(order)).html);

const buildAdvanceOrderSlipText = (
  order: AdvanceOrder,
  profile: Partial<BusinessProfile>,
  columns: number,
): string => orderSlipText(paperOf(order, documentKindOf(order)), profile, columns);

export const printAdvanceOrderThermal = async (order: AdvanceOrder, columns: number): Promise<unknown> =>
  printBluetoothText(buildAdvanceOrderSlipText(order, await profileOf(order), columns));

import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { countAlike } from '@/apps/korvel/offline/pos/alikeGoods';
import type { CustomerAllocation, PurchaseOrderItem } from '@/apps/korvel/offline/purchasing/types';
import { roofingReceivableSummary } from '@/apps/korvel/offline/sales/receivables';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type AdvanceOrder, advanceOrderOf } from '@/apps/korvel/services/orders/advanceOrder';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { findSaleByReference } from '@/apps/korvel/services/sales/saleLists';
import { CENTAVO_TOLERANCE } from '@/platform/values/money';

interface LinkedLine {
  id: string;
  name: string;
  note?: string;
  quantity: number;
  price: number;
}

/** The customer's order that goods were bought for: one for another day, or a sale. */
export interface LinkedOrderView {
  order?: AdvanceOrder;
  sale?: SaleTransaction;
  number: string;
  customerName: string;
  status: string;
  paymentStatus: 'Fully paid' | 'Partially paid' | 'Unpaid';
  collected: number;
  balance: number;
  total: number;
  /** The lines with goods; all lines where none has any. */
  lines: LinkedLine[];
}

type Sold = { productId: string; variantId?: string; name: string };

const isOf = ({ productId, variantId, productName }: PurchaseOrderItem) => {
  const name = productName.trim().toLocaleLowerCase();
  return (line: Sold) =>
    (line.productId === productId && (!variantId || !line.variantId || line.variantId === variantId)) ||
    line.name.trim().toLocaleLowerCase() === name;
};

const paymentStatusOf = (collected: number, balance: number) =>
  balance <= CENTAVO_TOLERANCE ? 'Fully paid' : collected > 0 ? 'Partially paid' : 'Unpaid';

function viewOfOrder(order: AdvanceOrder, item: PurchaseOrderItem): LinkedOrderView {
  const {
    orderNumber: number,
    customerName,
    status,
    paidAmount: collected,
    balanceDue: balance,
    total,
  } = order;
  const lines = order.lines.filter((line) => line.status !== 'cancelled' && isOf(item)(line));
  return {
    order,
    number,
    customerName,
    status,
    collected,
    balance,
    total,
    paymentStatus: paymentStatusOf(collected, balance),
    lines: countAlike(lines).map(({ id, name, note, quantity, unitPrice: price }) => ({
      id,
      name,
      note,
      quantity,
      price,
    })),
  };
}

function viewOfSale(sale: SaleTransaction, item: PurchaseOrderItem): LinkedOrderView {
  const { collected, balance } = roofingReceivableSummary(sale);
  const { transactionNumber: number, customerName = 'Walk-in Customer', status, total } = sale;
  return {
    sale,
    number,
    customerName,
    status,
    collected,
    balance,
    total,
    paymentStatus: paymentStatusOf(collected, balance),
    lines: countAlike(sale.items.filter(isOf(item))).map(({ name, note, qty: quantity, price }, index) => ({
      id: `${sale.id}:${index}`,
      name,
      note,
      quantity,
      price,
    })),
  };
}

/** Nothing while it is on another device alone. */
export async function findLinkedOrder(
  scope: BranchScope,
  { orderId, orderNumber }: Pick<CustomerAllocation, 'orderId' | 'orderNumber'>,
  item: PurchaseOrderItem,
): Promise<LinkedOrderView | undefined> {
  const byId = orderId ? await advanceOrderService.get(scope, orderId) : undefined;
  const [byNumber] =
    !byId && orderNumber
      ? await orders.find(scope, {
          where: "number = ? AND kind = 'advance'",
          params: [orderNumber],
          limit: 1,
        })
      : [];
  const order = byId ?? (byNumber && advanceOrderOf(byNumber));
  if (order) return viewOfOrder(order, item);
  const sale =
    (orderNumber ? await findSaleByReference(scope, orderNumber) : undefined) ??
    (orderId ? await salesLedger.get(scope, orderId) : undefined);
  if (!sale) return undefined;
  // A deposit is a part of what was ordered.
  const ordered = sale.advanceOrderId ? await advanceOrderService.get(scope, sale.advanceOrderId) : undefined;
  return ordered ? viewOfOrder(ordered, item) : viewOfSale(sale, item);
}

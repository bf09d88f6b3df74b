import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import { returnRefundedStock, returnVoidedStock, takeSaleFromStock } from './saleStock';

/** Goods of a bill leave the stock when the kitchen gets them, and come back with its order. */
export const stockSalePart = declareSalePart({
  sold: (sale, together) => (sale.operationalOrderId ? undefined : takeSaleFromStock(sale, together)),
  voided: (sale, together) => (sale.operationalOrderId ? undefined : returnVoidedStock(sale, together)),
  returned: returnRefundedStock,
});

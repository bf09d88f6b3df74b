import { declareSalePart } from '@/apps/korvel/services/sales/salePart';
import { advanceOrderService } from './advanceOrderService';

/** An order for another day, and the sale that hands it over. That of its deposit is stored with the new order itself. */
export const advanceOrderSalePart = declareSalePart({
  sold: (sale, together) =>
    sale.advanceOrderPaymentKind === 'settlement' ? advanceOrderService.complete(sale, together) : undefined,
  voided: (sale, together) =>
    sale.advanceOrderId ? advanceOrderService.takeBackSale(sale, together) : undefined,
  returned: (refund, sale, together) => advanceOrderService.takeBackDeposit(sale, refund, together),
});

import { declareSalePart, nothing } from '@/apps/korvel/services/sales/salePart';
import { serveSale, takeBackBill } from './openBills';

/** What the kitchen makes. What comes back of it singly is goods like any other. */
export const openBillSalePart = declareSalePart({
  sold: (sale, together, { cart }) => (sale.operationalOrderId ? serveSale(sale, cart, together) : nothing()),
  voided: (sale, together) => (sale.operationalOrderId ? takeBackBill(sale, together) : nothing()),
  returned: nothing,
});

import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';

/** Bags that went home unpaid. */
export const laundryDebtPart = declareDebtPart({
  label: 'Laundry',
  for: ['pos.use'],
  debts: debtsOfOrders("kind = 'laundry'"),
  collectedAt: () => '/korvel/operations?show=unpaid',
});

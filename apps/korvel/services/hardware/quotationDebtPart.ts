import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';

/** Goods that have left for a building job. */
export const quotationDebtPart = declareDebtPart({
  label: 'Quotations',
  isItemized: true,
  for: ['pos.use'],
  debts: debtsOfOrders("kind = 'quotation' AND owed_at IS NULL"),
  collectedAt: () => '/korvel/operations?show=unpaid',
});

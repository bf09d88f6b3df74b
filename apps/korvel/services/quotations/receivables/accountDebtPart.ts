import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';

export const accountDebtPart = declareDebtPart({
  label: 'On account',
  isItemized: true,
  for: [quotationRights.collect],
  hasReminders: true,
  debts: debtsOfOrders("kind IN ('quotation', 'receivable') AND owed_at IS NOT NULL"),
  collectedAt: (customerId) =>
    `/korvel/customers?tab=receivables&customerId=${encodeURIComponent(customerId)}`,
});

import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';

/** Meals and goods whose check came back. */
export const billDebtPart = declareDebtPart({
  label: 'Orders',
  for: ['pos.use'],
  debts: debtsOfOrders("kind IN ('bill', 'online')"),
  collectedAt: () => '/korvel/pos?workspace=tables',
});

export const advanceDebtPart = declareDebtPart({
  label: 'Advance Orders',
  isItemized: true,
  for: ['pos.use'],
  debts: debtsOfOrders("kind = 'advance'"),
  collectedAt: () => '/korvel/pos?parkedTab=advance',
});

/** Parties that are over. */
export const cateringDebtPart = declareDebtPart({
  label: 'Catering',
  isItemized: true,
  for: ['pos.use'],
  debts: debtsOfOrders("kind = 'catering'"),
  collectedAt: () => '/korvel/pos?parkedTab=catering',
});

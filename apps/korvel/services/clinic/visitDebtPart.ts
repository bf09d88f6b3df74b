import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';

/** Visits that are over, and that nobody has charged. */
export const visitDebtPart = declareDebtPart({
  label: 'Visits',
  for: [clinicRights.view],
  debts: debtsOfOrders("kind = 'clinic'"),
  collectedAt: (patientId) => `/korvel/clinic?patientId=${encodeURIComponent(patientId)}&tab=billing`,
});

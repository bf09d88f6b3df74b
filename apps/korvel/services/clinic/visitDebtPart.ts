import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import { declareDebtPart } from '@/apps/korvel/offline/customers/debtPart';
import { debtsOfOrders } from '@/apps/korvel/offline/orders/orderDebts';

/** Visits that are over, and that nobody has charged. */
export const visitDebtPart = declareDebtPart({
  label: 'Visits',
  for: [clinicRights.view],
  // Doctors see whom they treat, and the reminders name everybody's patients.
  reminds: [clinicRights.everyPatient],
  debts: debtsOfOrders("kind = 'clinic'"),
  collectedAt: (patientId) => `/korvel/clinic?patientId=${encodeURIComponent(patientId)}&tab=billing`,
});

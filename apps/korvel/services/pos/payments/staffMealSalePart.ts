import { oweMeal } from '@/apps/korvel/offline/payroll/payDebts';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';

/** A meal that staff take on their wage is owed as long as its sale stands. */
export const staffMealSalePart = declareSalePart({
  sold: oweMeal,
  voided: oweMeal,
  returned: (_refund, sale, together) => oweMeal(sale, together),
});

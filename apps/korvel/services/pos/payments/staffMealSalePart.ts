import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import { oweMeal } from '@/apps/korvel/offline/payroll/payDebts';

/** A meal that staff take on their wage is owed as long as its sale stands. */
export const staffMealSalePart = declareSalePart({
  sold: oweMeal,
  voided: oweMeal,
  returned: (_refund, sale, together) => oweMeal(sale, together),
});

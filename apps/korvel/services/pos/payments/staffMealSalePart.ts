import { declareSalePart, nothing } from '@/apps/korvel/offline/sales/salePart';
import { chargeStaffMeal } from './staffMeals';

/** The next pay looks whether the sale still stands. */
export const staffMealSalePart = declareSalePart({
  sold: chargeStaffMeal,
  voided: nothing,
  returned: nothing,
});

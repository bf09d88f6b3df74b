/*
 * Teaches how to add a customer, with button names that depend on the edition. The page is bound
 * once, and the steps are made only when the edition is known.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

/**
 * Its `press` and `type` find controls by their English names, so renaming a button or field on
 * the page means renaming it here.
 */
const customers = stepsOn('/korvel/customers');

export const customerLessons: LearnModule = {
  id: 'customers',
  label: inBoth('Your regulars', 'Mga suki'),
  route: '/korvel/customers',
  color: '#DB2777',
  tutorials: [
    lesson({
      id: 'cx-add',
      title: ['Remember a customer', 'Ilista ang suki'],
      roles: ['owner', 'branch_sales_manager', 'cashier', 'customer_service'],
      // With `people` set, the add button takes its name from there and the save button is “Save”;
      // without it they are “Add customer” and “Save customer”. The two fall back separately:
      // `people` without an `add` would still give “Save”.
      steps: ({ people }) => [
        customers.press(
          people?.add ?? 'Add customer',
          'Somebody buys from you each day.',
          'May araw-araw na bumibili sa iyo.',
        ),
        customers.type(
          'Name',
          'What is her name? Type “Aling Rosa”.',
          'Ano ang pangalan niya? I-type ang “Aling Rosa”.',
        ),
        customers.press(
          people ? 'Save' : 'Save customer',
          'From now on you can choose her on the till.',
          'Mapipili mo na siya sa POS.',
        ),
        customers.press(
          'Close',
          'Her utang and her points will be here, too.',
          'Nandito rin ang utang at points niya.',
        ),
      ],
    }),
  ],
};

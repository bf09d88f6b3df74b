/*
 * Builds the lessons on selling, mostly from steps borrowed from the shared sale modules. The
 * first lesson is taken over whole, while the other two are functions of the edition, so that a
 * shop and a kitchen are led through the screens they have.
 */
import { firstSaleSteps } from '@/apps/korvel/services/learning/firstSale';
import { lesson } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { openBills, orderForTable, sellOne, tapProduct, till } from './sellOne';

/**
 * Every lesson of this module uses this list, so a change here reaches all of them.
 */
const roles = ['owner', 'branch_sales_manager', 'cashier', 'customer_service'] as const;

/** Where food is made, what was put aside is an open bill. */
const park = (isBill: boolean) => [
  tapProduct,
  till.use('button:Cart ({count})', 'Cart', [
    '“Wait, I forgot the eggs!” Open the cart.',
    '“Teka, nakalimutan ko ang itlog!” Buksan ang cart.',
  ]),
  till.press('Park', 'Put it aside, and serve who is next.', 'Itabi muna, at unahin ang susunod.'),
  till.use(
    isBill ? 'button:Open bills ({count})' : 'button:Parked ({count})',
    inBoth('Put aside', 'Nakatabi'),
    ['She is back. Here is what she had.', 'Bumalik na siya. Nandito ang order niya.'],
    ['Tap what is lit', 'Pindutin ang nakailaw'],
  ),
];

export const posLessons: LearnModule = {
  id: 'pos',
  label: inBoth('Selling', 'Pagbebenta'),
  route: '/korvel/pos',
  color: '#1B4D47',
  tutorials: [
    lesson({
      id: 'pos-first-sale',
      title: ['Make your first sale', 'Gawin ang unang benta'],
      roles,
      steps: firstSaleSteps,
    }),
    lesson({
      id: 'pos-park',
      title: ['Let a customer come back', 'Itabi muna ang order ng customer'],
      roles,
      // Three cases. With the flow pay_on_bill_out, the learner orders for table 9 and opens the
      // bills. Any other food edition gets park(true), which looks for “Open bills”. Without food,
      // the optional chaining gives undefined, the comparison fails, and park(false) looks for
      // “Parked”.
      steps: ({ food }) =>
        food?.flow === 'pay_on_bill_out' ? [...orderForTable('9'), openBills] : park(food !== undefined),
    }),
    lesson({
      id: 'pos-stock-deduction',
      title: ['What a sale takes off your stock', 'Paano nababawasan ang stock'],
      roles,
      // The same target is shown before and after the sale, so the learner can compare the number.
      // “New Sale” has to stand between, since it leads back to the products.
      steps: (edition) => [
        till.show(
          'pos:product',
          ['The number below it', 'Ang bilang sa ilalim nito'],
          'How many are there? You don’t count it yourself.',
          'Ilan pa ang meron? Hindi mo na ito bibilangin.',
        ),
        ...sellOne(edition),
        till.press('New Sale', 'Look what became of the stock.', 'Tingnan ang nangyari sa stock.'),
        till.show(
          'pos:product',
          ['One less', 'Nabawasan ng isa'],
          'One less. What is in a cart, or parked, still counts. It is wrong? Tell the owner, who can correct it.',
          'Nabawasan ng isa. Kasama pa sa bilang ang nasa cart o nakatabi. Mali ba? Sabihin sa may-ari para maitama.',
        ),
      ],
    }),
  ],
};

import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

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
      slides: [
        slide(
          'cx-form',
          ['For points, utang and deliveries', 'Para sa points, utang, at delivery'],
          [
            'Open [Customers] and tap [Add customer].',
            'Buksan ang [Customers] at pindutin ang [Add customer].',
          ],
        ),
        slide(
          'cx-form',
          ['Name and phone number', 'Pangalan at cellphone number'],
          [
            'Ask for the number: there may be three Marias. Then tap [Save customer].',
            'Hingin ang number: baka tatlo ang Maria. Tapos pindutin ang [Save customer].',
          ],
        ),
        slide(
          'cx-loyalty',
          ['Choose them when they pay', 'Piliin siya pagbayad'],
          [
            'On the till, tap [Customer] before you finish the sale. Then the points are theirs.',
            'Sa POS, pindutin ang [Customer] bago tapusin ang benta. Kanya na ang points.',
          ],
        ),
      ],
      steps: [
        customers.press(
          'Add customer',
          'Somebody buys from you each day.',
          'May araw-araw na bumibili sa iyo.',
        ),
        customers.type(
          'Name',
          'What is her name? Type “Aling Rosa”.',
          'Ano ang pangalan niya? I-type ang “Aling Rosa”.',
        ),
        customers.press(
          'Save customer',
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

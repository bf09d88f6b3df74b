import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { sellOne, till } from './sellOne';

const sales = stepsOn('/korvel/transactions');

export const transactionLessons: LearnModule = {
  id: 'transactions',
  label: inBoth('Receipts and returns', 'Resibo at mga isinauli'),
  route: '/korvel/transactions',
  color: '#B45309',
  tutorials: [
    lesson({
      id: 'pos-void',
      title: ['Undo the sale you just made', 'Bawiin ang kakatapos na benta'],
      roles: ['owner', 'branch_sales_manager'],
      steps: (edition) => [
        ...sellOne(edition),
        till.use('pos:void', 'Void', [
          'She wanted the other one! Undo the sale.',
          'Iba pala ang gusto niya! Bawiin ang benta.',
        ]),
        till.press(
          'Wrong item',
          'You will be glad to know it next month.',
          'Matutuwa kang malaman ito sa susunod na buwan.',
        ),
        till.use(
          'button:Void this sale',
          inBoth('The red button', 'Ang pulang button'),
          [
            'Only the owner can do this: for staff, they type their PIN. Never tell a PIN to anybody.',
            'May-ari lang ang makakagawa nito: siya ang magta-type ng PIN para sa tauhan. Huwag ipagsabi ang PIN.',
          ],
          ['Tap it', 'Pindutin ito'],
        ),
      ],
    }),
    lesson({
      id: 'tx-void',
      title: ['Undo an older sale', 'Bawiin ang dating benta'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      steps: (edition) => [
        ...sellOne(edition),
        till.press(
          'New Sale',
          'An hour later, you see that it was wrong.',
          'Makalipas ang isang oras, napansin mong mali pala.',
        ),
        sales.use(
          'list:first',
          inBoth('Find the sale', 'Hanapin ang benta'),
          ['The newest comes first.', 'Nasa itaas ang pinakabago.'],
          ['Tap the sale', 'Pindutin ang benta'],
        ),
        sales.use('transactions:void', 'Void', ['All of it is undone.', 'Babawiin ang buong benta.']),
        sales.press(
          'Wrong item',
          'You will be glad to know it next month.',
          'Matutuwa kang malaman ito sa susunod na buwan.',
        ),
        sales.use(
          'button:Void this sale',
          inBoth('The red button', 'Ang pulang button'),
          [
            'Only the owner can do this: for staff, they type their PIN. Never tell a PIN to anybody.',
            'May-ari lang ang makakagawa nito: siya ang magta-type ng PIN para sa tauhan. Huwag ipagsabi ang PIN.',
          ],
          ['Tap it', 'Pindutin ito'],
        ),
      ],
    }),
    lesson({
      id: 'pos-refund',
      title: ['Take back one item', 'Isang item lang ang isinauli'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      steps: (edition) => [
        ...sellOne(edition),
        till.press('New Sale', 'She is happy, and goes home.', 'Masaya siyang umuwi.'),
        sales.use(
          'list:first',
          inBoth('She comes back', 'Bumalik siya'),
          [
            'Tomorrow she brings it back. Here is her sale.',
            'Kinabukasan, isinauli niya. Ito ang binili niya.',
          ],
          ['Tap the sale', 'Pindutin ang benta'],
        ),
        sales.use('transactions:refund', 'Refund', [
          'Only what she brings is taken back.',
          'Ang isinauli lang ang kukunin.',
        ]),
        sales.use(
          'field:Return reason *',
          inBoth('Why?', 'Bakit?'),
          ['What was wrong? Type “Expired”.', 'Ano ang mali? I-type ang “Expired”.'],
          ['Type it here', 'I-type dito'],
        ),
        sales.press(
          'Confirm Return & Restock',
          'Give back the money, and you are done.',
          'Ibalik ang bayad, at tapos ka na.',
        ),
      ],
    }),
    lesson({
      id: 'pos-return-restock',
      title: ['Returned goods: sell again, or throw away?', 'Isinauli: ibebenta pa o itatapon na?'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      steps: (edition) => [
        ...sellOne(edition),
        till.press('New Sale', 'She drops the bottle at the door.', 'Nabitawan niya ang bote sa may pinto.'),
        sales.use(
          'list:first',
          inBoth('It is broken', 'Nabasag'),
          [
            'You give her the money back. Here is her sale.',
            'Ibabalik mo ang bayad niya. Ito ang binili niya.',
          ],
          ['Tap the sale', 'Pindutin ang benta'],
        ),
        sales.use('transactions:refund', 'Refund', [
          'Only what she brings is taken back.',
          'Ang isinauli lang ang kukunin.',
        ]),
        sales.press(
          'Restock returned items',
          'Nobody will buy a broken one: switch this off.',
          'Walang bibili ng basag: i-off ito.',
        ),
        sales.use(
          'field:Return reason *',
          inBoth('Why?', 'Bakit?'),
          ['Type “Broken”.', 'I-type ang “Basag”.'],
          ['Type it here', 'I-type dito'],
        ),
        sales.press(
          'Confirm Refund (No Restock)',
          'She has her money, and your stock is still right.',
          'Naibalik ang bayad niya, at tama pa rin ang stock mo.',
        ),
      ],
    }),
    lesson({
      id: 'pos-void-restock',
      title: ['What a void does to your stock', 'Ano ang nangyayari sa stock kapag nag-void'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      steps: [
        sales.first(
          ['The last sale', 'Ang huling benta'],
          'It was wrong. What becomes of the goods?',
          'Mali ito. Ano ang mangyayari sa paninda?',
        ),
        sales.see(
          'button:Void',
          'All of it goes back into the stock. You type nothing, but put it on the shelf, too.',
          'Babalik lahat sa stock. Wala kang ita-type, pero ibalik din sa estante.',
        ),
        sales.see(
          'button:Refund',
          'The customer keeps some of it? Then use this: only what came back is counted.',
          'Hindi isinauli ang lahat? Ito ang gamitin: ang isinauli lang ang bibilangin.',
        ),
      ],
    }),
    lesson({
      id: 'tx-analytics',
      title: ['See how people pay', 'Alamin kung paano sila nagbabayad'],
      roles: ['owner', 'branch_sales_manager'],
      steps: [
        sales.tab(
          'Analytics',
          'All sales of a month, at one look.',
          'Lahat ng benta sa isang buwan, isang tingin lang.',
        ),
        sales.see(
          'Avg. Sale',
          'What one customer usually spends. It grows when you offer one thing more.',
          'Ang karaniwang gastos ng isang customer. Tumataas ito kapag may inaalok kang dagdag.',
        ),
        sales.see(
          'section:By Payment Method',
          'How much came in each way.',
          'Kung magkano ang pumasok sa bawat paraan.',
        ),
        sales.tab('Voids', 'Many of them? See who made them.', 'Marami ba? Tingnan kung sino ang gumawa.'),
      ],
    }),
  ],
};

import { lesson, slide } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { tapProduct, till } from './sellOne';

const roles = ['owner', 'branch_sales_manager', 'cashier', 'customer_service'] as const;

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
      slides: [
        slide(
          'welcome-pos',
          ['Open the till', 'Buksan ang POS'],
          [
            'Tap [POS]. All that you sell is on this page.',
            'Pindutin ang [POS]. Nandito ang lahat ng tinda mo.',
          ],
        ),
        slide(
          'pos-grid',
          ['Tap what they buy', 'Pindutin ang binibili'],
          [
            'Two of the same? Tap it twice. A scanner works, too.',
            'Dalawa ang kukunin? Pindutin nang dalawang beses. Puwede ring i-scan ang barcode.',
          ],
        ),
        slide(
          'pos-checkout',
          ['Take the money', 'Kunin ang bayad'],
          [
            'Tap [Charge {amount}], then how much you were given. You see the change at once.',
            'Pindutin ang [Charge {amount}], tapos kung magkano ang inabot. Lalabas agad ang sukli.',
          ],
        ),
        slide(
          'pos-receipt',
          ['Finish the sale', 'Tapusin ang benta'],
          [
            'Tap [Complete Sale], then [Print]. It is not sold before that, so don’t stop halfway.',
            'Pindutin ang [Complete Sale], tapos [Print]. Hindi pa ito benta bago iyon, kaya huwag iwanang bitin.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'pos-park',
      title: ['Let a customer come back', 'Itabi muna ang order ng customer'],
      roles,
      slides: [
        slide(
          'pos-park',
          ['“Wait, I forgot something!”', '“Teka, may nakalimutan ako!”'],
          [
            'Put their things aside, and serve who is next. Nothing has to be entered again.',
            'Itabi muna ang order niya at unahin ang susunod. Hindi mo na ito uulitin.',
          ],
        ),
        slide(
          'pos-park',
          ['Park it', 'Itabi muna'],
          [
            'Open [Cart] and tap [Park]. The till is free again.',
            'Buksan ang [Cart] at pindutin ang [Park]. Bakante na ulit ang POS.',
          ],
        ),
        slide(
          'pos-checkout',
          ['They are back', 'Bumalik na siya'],
          [
            'Tap [Parked ({count})] and choose theirs. All of it is in the cart again.',
            'Pindutin ang [Parked ({count})] at piliin ang kanya. Babalik lahat sa cart.',
          ],
        ),
      ],
      steps: [
        tapProduct,
        till.use('button:Cart ({count})', 'Cart', [
          '“Wait, I forgot the eggs!” Open the cart.',
          '“Teka, nakalimutan ko ang itlog!” Buksan ang cart.',
        ]),
        till.press('Park', 'Put it aside, and serve who is next.', 'Itabi muna, at unahin ang susunod.'),
        till.use('button:Parked ({count})', inBoth('Parked', 'Nakatabi'), [
          'She is back. Here is what she had.',
          'Bumalik na siya. Nandito ang order niya.',
        ]),
      ],
    }),
    lesson({
      id: 'pos-stock-deduction',
      title: ['What a sale takes off your stock', 'Paano nababawasan ang stock'],
      roles,
      slides: [
        slide(
          'pos-qty',
          ['You don’t count it yourself', 'Hindi ka na magbibilang'],
          [
            'Sell two cans, and the stock has two less. It happens as you tap [Complete Sale].',
            'Dalawang lata ang nabenta, dalawa ang bawas sa stock. Nangyayari ito pagpindot ng [Complete Sale].',
          ],
        ),
        slide(
          'pos-grid',
          ['What is in the cart still counts', 'Kasama pa sa stock ang nasa cart'],
          [
            'Things in the cart, or parked, are not sold yet. Take them out, and nothing has changed.',
            'Ang nasa cart o nakatabi ay hindi pa benta. Alisin mo, at walang magbabago.',
          ],
        ),
        slide(
          'stock-count',
          ['It says “Not enough stock”', 'Lumabas ang “Kulang ang stock”'],
          [
            'You hold one in your hand, but the app says none? The count is old. Tell the owner, who can correct it.',
            'Hawak mo pero wala raw stock? Luma na ang bilang. Sabihin sa may-ari para maitama.',
          ],
        ),
      ],
    }),
  ],
};

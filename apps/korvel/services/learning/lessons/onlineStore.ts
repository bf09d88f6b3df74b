import { lesson, slide } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager', 'customer_service'] as const;

export const onlineStoreLessons: LearnModule = {
  id: 'online-store',
  label: inBoth('Selling online', 'Pagbebenta online'),
  route: '/korvel/online-store',
  color: '#EA580C',
  tutorials: [
    lesson({
      id: 'store-open',
      title: ['Let customers order by phone', 'Buksan ang tindahan online'],
      roles,
      slides: [
        slide(
          'pos-grid',
          ['A link is all they need', 'Link lang ang kailangan nila'],
          [
            'Enter your name, your number and your address, and tap [Open my store].',
            'Ilagay ang pangalan, number, at address mo, at pindutin ang [Open my store].',
          ],
        ),
        slide(
          'inv-list',
          ['Show only what you always have', 'Ipakita lang ang laging meron'],
          [
            'Tap [Choose products]. What you leave out stays in the shop.',
            'Pindutin ang [Choose products]. Sa tindahan lang ang hindi mo isinama.',
          ],
        ),
        slide(
          'success',
          ['Send the link', 'Ipadala ang link'],
          [
            'Tap [Share link], and put it into your group chat. Nobody has to install anything.',
            'Pindutin ang [Share link], at ilagay sa group chat mo. Walang kailangang i-install.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'store-orders',
      title: ['An online order came in', 'May pumasok na online order'],
      roles,
      slides: [
        slide(
          'tx-list',
          ['Look whether you have it', 'Tingnan kung meron ka nito'],
          [
            'Nothing is promised before you say yes. Tap [See orders].',
            'Walang pangako hangga’t hindi ka pumapayag. Pindutin ang [See orders].',
          ],
        ),
        slide(
          'remit-approve',
          ['Yes or no, but soon', 'Oo o hindi, pero agad'],
          [
            'Tap [Approve], and the goods are kept for them. With [Reject], write why.',
            'Pindutin ang [Approve], at nakatabi na ang paninda para sa kanya. Kapag [Reject], isulat kung bakit.',
          ],
        ),
        slide(
          'pos-payment',
          ['They pay at your till', 'Sa POS mo sila magbabayad'],
          [
            'Take the money like for any sale. The order is then done, too.',
            'Kunin ang bayad gaya ng ibang benta. Tapos na rin ang order.',
          ],
        ),
      ],
    }),
  ],
};

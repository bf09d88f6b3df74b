/*
 * Teaches answering an online order and opening the shop to orders by link. Both lessons run on
 * the online store page and are for the same roles. They mix steps to press with steps only to be
 * read, so that a learner sees the buttons that reach real customers without having to use them.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

/**
 * Both lessons share this list, so a role added here gets both. The constant assertion keeps the
 * names narrow enough to pass as roles.
 */
const roles = ['owner', 'branch_sales_manager', 'customer_service'] as const;

/**
 * Its `first` aims at whatever list is open, so the step before it decides which record is meant.
 */
const store = stepsOn('/korvel/online-store');

/**
 * After “See orders” the first record is an order; after “Choose products” it is a product.
 * Accepting an order and sharing the link are `see` steps, marked as to be read: the first would
 * answer a real customer, as its text says to do it in one's own shop. Changing them to `press`
 * would make the tap a part of the lesson.
 */
export const onlineStoreLessons: LearnModule = {
  id: 'online-store',
  label: inBoth('Selling online', 'Pagbebenta online'),
  route: '/korvel/online-store',
  color: '#EA580C',
  tutorials: [
    lesson({
      id: 'store-orders',
      title: ['An online order came in', 'May pumasok na online order'],
      roles,
      steps: [
        store.press(
          'See orders',
          'Somebody has ordered by your link, and waits for your answer.',
          'May umorder sa link mo, at naghihintay ng sagot mo.',
        ),
        store.first(
          ['Look whether you have it', 'Tingnan kung meron ka nito'],
          'Nothing is promised before you say yes.',
          'Walang pangako hangga’t hindi ka pumapayag.',
        ),
        store.see(
          'button:Accept order',
          'In your own shop, tap this, and the goods are kept for them. They pay at your till, like for any sale.',
          'Sa sarili mong tindahan, pindutin ito, at nakatabi na ang paninda. Sa POS mo sila magbabayad, gaya ng ibang benta.',
        ),
      ],
    }),
    lesson({
      id: 'store-open',
      title: ['Let customers order by phone', 'Buksan ang tindahan online'],
      roles,
      steps: [
        store.see(
          'button:Share link',
          'A link is all they need: put it into your group chat. Nobody has to install anything.',
          'Link lang ang kailangan nila: ilagay sa group chat mo. Walang kailangang i-install.',
        ),
        store.press(
          'Choose products',
          'Show only what you always have. The rest stays in the shop.',
          'Ipakita lang ang laging meron. Sa tindahan lang ang iba.',
        ),
        store.first(
          ['This one?', 'Ito ba?'],
          'Its price can be another one online.',
          'Puwedeng iba ang presyo nito online.',
        ),
      ],
    }),
  ],
};

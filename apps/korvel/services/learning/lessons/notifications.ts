/*
 * Teaches how to read notifications and what the main kinds are good for: stock, orders, bills and
 * sync. Several lessons first open the filter and then pick a kind, and some step over to the page
 * where the matter itself is handled. The general lesson is open to everybody and adapts to
 * rights, while the others are limited by role. Steps are plain lists where nothing varies, and
 * functions where edition or rights matter.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { openStock, stock } from './openStock';
import { whetherOnline } from './whetherOnline';

/**
 * Shared by the lessons on stock, orders and bills. The one on sync is for the owner only and
 * names its role itself.
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * Only for steps on the notifications page; steps elsewhere get a builder for their own route on
 * the spot.
 */
const notices = stepsOn('/korvel/notifications');

/**
 * One step object shared by the lessons on orders, bills and sync, so changing it in place would
 * change all three. It has to come right before the step that picks a kind, since that choice is
 * offered by the filter.
 */
const filter = notices.press(
  'Filter notifications',
  'There are many. See only some of them.',
  'Marami sila. Ilan lang ang ipakita.',
);

/**
 * Lesson ids are what finished tutorials are stored by, so a renamed id would count as not yet
 * done on devices that finished it.
 */
export const notificationLessons: LearnModule = {
  id: 'notifications',
  label: inBoth('What the app tells you', 'Mga paalala ng app'),
  route: '/korvel/notifications',
  color: '#DC2626',
  tutorials: [
    lesson({
      id: 'notifications-overview',
      title: ['Read what is new', 'Basahin ang bago'],
      // With the right to manage the inventory there are three steps, without it two: the empty
      // list spreads to nothing. The middle step only shows the button. Pressing it would leave
      // the page on which “Dismiss” comes next.
      steps: (_, may) => [
        notices.use(
          'notifications:item',
          inBoth('While you were away', 'Habang wala ka'),
          ['Something happened. Tap it.', 'May nangyari. Pindutin ito.'],
          ['Tap what is lit', 'Pindutin ang nakailaw'],
        ),
        // What has run out leads to the stock, which not everybody opens.
        ...(may('inventory.manage')
          ? [notices.see('button:Open', 'This leads you there.', 'Dadalhin ka nito roon.')]
          : []),
        notices.press(
          'Dismiss',
          'Done with it? It is put away, for you only. The sale or the bill itself stays.',
          'Tapos na? Itatabi ito, para sa iyo lang. Hindi mawawala ang benta o bayarin.',
        ),
      ],
    }),
    lesson({
      id: 'notifications-inventory',
      title: ['Be told before it runs out', 'Masabihan bago maubos'],
      roles,
      // Runs on the stock page, not among the notifications, because the alert is set on the
      // product. The sample's name is given as the same text for both languages, so it is read out
      // unchanged.
      steps: (edition) => [
        ...openStock(edition),
        stock.press(
          'Sample Tray Eggs',
          '“There are no eggs!” You should hear it from the app, not from a customer.',
          '“Ate, wala nang itlog!” Dapat sa app mo ito marinig, hindi sa customer.',
        ),
        stock.press(
          'Low-stock alert',
          'Here you type how few are too few. When it comes to that, you hear of it.',
          'Dito ita-type kung ilan ang masyadong kaunti. Kapag umabot doon, malalaman mo.',
        ),
      ],
    }),
    lesson({
      id: 'notifications-po',
      title: ['Follow what was ordered', 'Sundan ang mga order sa supplier'],
      roles,
      steps: [
        filter,
        notices.press(
          'Purchase Orders',
          '“Did anybody order the rice?” You see who did it, and when.',
          '“May umorder na ba ng bigas?” Makikita kung sino ang gumawa, at kailan.',
        ),
        stepsOn('/korvel/purchase-orders').tab(
          'Sent',
          'What is still on its way. It should have come by now? Call the supplier.',
          'Ang hinihintay pa. Dapat dumating na? Tawagan ang supplier.',
        ),
      ],
    }),
    lesson({
      id: 'notifications-bills-money',
      title: ['Pay bills on time', 'Magbayad sa tamang araw'],
      roles,
      steps: [
        stepsOn('/korvel/bills').see(
          'button:Add bill',
          'Before they cut the power: enter each bill once, with the day it is due. You are told ahead.',
          'Bago maputulan ng kuryente: ilista ang bawat bayarin, kasama ang petsa. Masasabihan ka nang maaga.',
        ),
        filter,
        notices.press(
          'Remittance',
          'Money waits for you, too: what a cashier handed over needs your answer.',
          'May pera ring naghihintay sa iyo: kailangan ng sagot mo ang ni-remit ng cashier.',
        ),
      ],
    }),
    lesson({
      id: 'notifications-sync',
      title: ['“Waiting to sync”: is that bad?', '“Naghihintay ng sync”: masama ba iyon?'],
      roles: ['owner'],
      steps: [
        whetherOnline(
          'No, nothing is lost. Without internet, sales stay on this device, and go out by themselves later.',
          'Hindi, walang nawala. Kapag walang internet, nasa device na ito ang benta, at kusang ipapadala mamaya.',
        ),
        filter,
        notices.press(
          'Sync',
          'What waits is told here. Don’t delete the app, or its data, meanwhile.',
          'Nandito ang naghihintay. Huwag munang burahin ang app o ang data nito.',
        ),
      ],
    }),
  ],
};

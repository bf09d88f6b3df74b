import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

const stock = stepsOn('/korvel/inventory');

export const notificationLessons: LearnModule = {
  id: 'notifications',
  label: inBoth('What the app tells you', 'Mga paalala ng app'),
  route: '/korvel/notifications',
  color: '#DC2626',
  tutorials: [
    lesson({
      id: 'notifications-overview',
      title: ['Read what is new', 'Basahin ang bago'],
      slides: [
        slide(
          'tx-list',
          ['Instead of asking everybody', 'Hindi na kailangang magtanong'],
          [
            '[Notifications] has what happened while you were away.',
            'Nasa [Notifications] ang nangyari habang wala ka.',
          ],
        ),
        slide(
          'tx-list',
          ['Tap one', 'Pindutin ang isa'],
          [
            'It says what happened, and [Open] leads you there.',
            'Sasabihin kung ano ang nangyari, at dadalhin ka roon ng [Open].',
          ],
        ),
        slide(
          'success',
          ['Done with it?', 'Tapos na?'],
          [
            '[Dismiss] puts it away, for you only. The sale or the bill itself stays.',
            'Itatabi ito ng [Dismiss], para sa iyo lang. Hindi mawawala ang benta o bayarin.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'notifications-inventory',
      title: ['Be told before it runs out', 'Masabihan bago maubos'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['“There is no sugar!”', '“Ate, wala nang asukal!”'],
          [
            'You should hear it from the app, not from a customer.',
            'Dapat sa app mo ito marinig, hindi sa customer.',
          ],
        ),
        slide(
          'inv-adjust',
          ['Say when it is low', 'Sabihin kung kailan paubos'],
          [
            'In [Inventory], tap the product and then [Low-stock alert]. Type the number.',
            'Sa [Inventory], pindutin ang produkto, tapos ang [Low-stock alert]. I-type ang bilang.',
          ],
        ),
        slide(
          'tx-list',
          ['See only these', 'Ito lang ang tingnan'],
          [
            'In [Notifications], tap the filter and choose [Inventory].',
            'Sa [Notifications], pindutin ang filter at piliin ang [Inventory].',
          ],
        ),
      ],
      steps: [
        stock.use(
          'list:first',
          inBoth('Your best seller', 'Ang pinakamabenta mo'),
          ['You must never run out of this one.', 'Hindi ito puwedeng maubos.'],
          ['Tap the product', 'Pindutin ang produkto'],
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
      slides: [
        slide(
          'po-form',
          ['“Did anybody order the rice?”', '“May umorder na ba ng bigas?”'],
          [
            'In [Notifications], tap the filter and choose [Purchase Orders].',
            'Sa [Notifications], pindutin ang filter at piliin ang [Purchase Orders].',
          ],
        ),
        slide(
          'tx-list',
          ['Sent, received, paid', 'Naipadala, natanggap, nabayaran'],
          [
            'You see who did it, and when. Tap one, then [Open], to look at the order.',
            'Makikita kung sino ang gumawa, at kailan. Pindutin ang isa, tapos [Open], para makita ang order.',
          ],
        ),
        slide(
          'po-receive',
          ['It should have come by now?', 'Dapat dumating na?'],
          [
            'In [Purchase Orders], the tab [Sent] has what is still on its way. Call the supplier.',
            'Sa [Purchase Orders], nasa tab na [Sent] ang hinihintay pa. Tawagan ang supplier.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'notifications-bills-money',
      title: ['Pay bills on time', 'Magbayad sa tamang araw'],
      roles,
      slides: [
        slide(
          'expense-form',
          ['Before they cut the power', 'Bago maputulan ng kuryente'],
          [
            'Enter each bill once in [Bills], with the day it is due.',
            'Ilista ang bawat bayarin sa [Bills], kasama ang araw na dapat bayaran.',
          ],
        ),
        slide(
          'tx-list',
          ['You are told ahead', 'Masasabihan ka nang maaga'],
          [
            'What is due soon is in [Notifications], and at the top of Home.',
            'Nasa [Notifications] at sa itaas ng Home ang malapit nang bayaran.',
          ],
        ),
        slide(
          'remit-approve',
          ['Money that waits for you', 'Perang naghihintay sa iyo'],
          [
            'Choose [Remittance] in the filter: what a cashier handed over needs your answer.',
            'Piliin ang [Remittance] sa filter: kailangan ng sagot mo ang ni-remit ng cashier.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'notifications-sync',
      title: ['“Waiting to sync”: is that bad?', '“Naghihintay ng sync”: masama ba iyon?'],
      roles: ['owner'],
      slides: [
        slide(
          'backup-setup',
          ['No. Nothing is lost', 'Hindi. Walang nawala'],
          [
            'Without internet, sales stay on this device. They go out by themselves later.',
            'Kapag walang internet, nasa device na ito ang benta. Kusa itong ipapadala mamaya.',
          ],
        ),
        slide(
          'tx-list',
          ['See what waits', 'Tingnan ang naghihintay'],
          [
            'In [Notifications], tap the filter and choose [Sync].',
            'Sa [Notifications], pindutin ang filter at piliin ang [Sync].',
          ],
        ),
        slide(
          'backup-setup',
          ['Only one thing is dangerous', 'Isa lang ang delikado'],
          [
            'Don’t delete the app, or its data, while something waits.',
            'Huwag burahin ang app o ang data nito habang may naghihintay.',
          ],
        ),
      ],
    }),
  ],
};

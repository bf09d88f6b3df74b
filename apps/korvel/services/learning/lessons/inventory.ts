import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

const stock = stepsOn('/korvel/inventory');
const counting = stepsOn('/korvel/stock-count');

export const inventoryLessons: LearnModule = {
  id: 'inventory',
  label: inBoth('Stock', 'Stock'),
  route: '/korvel/inventory',
  color: '#D97706',
  tutorials: [
    lesson({
      id: 'inv-adjust',
      title: ['Correct the stock of one product', 'Itama ang stock ng isang produkto'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['Broken, eaten or lost', 'Nabasag, nakain, o nawala'],
          ['Open [Inventory] and tap the product.', 'Buksan ang [Inventory] at pindutin ang produkto.'],
        ),
        slide(
          'inv-adjust',
          ['Say how many, and why', 'Ilagay kung ilan, at kung bakit'],
          [
            'Tap [Adjust], type how many are gone, and what happened to them.',
            'Pindutin ang [Adjust], i-type kung ilan ang nawala, at kung ano ang nangyari.',
          ],
        ),
        slide(
          'inv-adjust',
          ['More came in?', 'May dumating?'],
          [
            'That is [Receive]. And if you have counted all of them, [Count] takes your number as it is.',
            'Sa [Receive] iyon. Kung binilang mo lahat, sa [Count] ilagay ang eksaktong bilang.',
          ],
        ),
      ],
      steps: [
        stock.use(
          'list:first',
          inBoth('A broken one', 'May nabasag'),
          ['One of these fell down. Tap it.', 'Nahulog ang isa nito. Pindutin mo.'],
          ['Tap the product', 'Pindutin ang produkto'],
        ),
        stock.press('Adjust', 'Here you take off what is gone.', 'Dito binabawas ang nawala.'),
        stock.type(
          'Quantity (remove)',
          'How many are broken? Type “1”.',
          'Ilan ang nabasag? I-type ang “1”.',
        ),
        stock.press('Adjust Stock', 'The stock is right again.', 'Tama na ulit ang stock.'),
      ],
    }),
    lesson({
      id: 'inv-stock-count',
      title: ['Count the whole shop', 'Bilangin ang buong tindahan'],
      roles,
      slides: [
        slide(
          'stock-count',
          ['You don’t have to close', 'Hindi kailangang magsara'],
          [
            'What is sold while you count is taken into account. In [Inventory], tap the three dots, then [Stock Count].',
            'Kasama sa kuwenta ang nabebenta habang nagbibilang ka. Sa [Inventory], pindutin ang tatlong tuldok, tapos ang [Stock Count].',
          ],
        ),
        slide(
          'stock-count',
          ['Count one shelf after the other', 'Isa-isahin ang estante'],
          [
            'Tap [New stock count] and type what you see. You can stop and go on tomorrow.',
            'Pindutin ang [New stock count] at i-type ang nakikita mo. Puwedeng itigil at ituloy bukas.',
          ],
        ),
        slide(
          'stock-count',
          ['Look at what differs', 'Tingnan ang hindi tugma'],
          [
            'Under [Differences] stands what is missing or too many. Count those again before you go on.',
            'Nasa [Differences] ang kulang at sobra. Bilangin ulit ang mga iyon bago magpatuloy.',
          ],
        ),
        slide(
          'success',
          ['Take over your count', 'Gamitin ang bilang mo'],
          [
            '[Apply the count] makes it your stock. What you left empty stays as it was.',
            'Sa [Apply the count], iyon na ang stock mo. Hindi magagalaw ang iniwan mong blangko.',
          ],
        ),
      ],
      steps: [
        counting.use('stock-count:new', 'New stock count', [
          'Begin a new count.',
          'Magsimula ng bagong pagbilang.',
        ]),
        counting.use(
          'field:Actual count of {name}',
          inBoth('The first one', 'Ang una'),
          [
            'Look at your shelf. How many are there? Type “20”.',
            'Tingnan ang estante. Ilan ang nandoon? I-type ang “20”.',
          ],
          ['Type it here', 'I-type dito'],
        ),
        counting.press(
          'Apply the count',
          'Done with counting? Make it your stock.',
          'Tapos na magbilang? Gawin itong stock mo.',
        ),
      ],
    }),
    lesson({
      id: 'pos-movement-history',
      title: ['Where did it go?', 'Saan napunta ang stock?'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['There should be more', 'Dapat mas marami pa'],
          [
            'Before you ask your staff, ask the app. Open [Inventory] and tap the product.',
            'Bago tanungin ang tauhan, tanungin muna ang app. Buksan ang [Inventory] at pindutin ang produkto.',
          ],
        ),
        slide(
          'pos-transactions',
          ['Open its history', 'Buksan ang kasaysayan'],
          [
            'Under [History] stands each sale, delivery and correction, with its time.',
            'Nasa [History] ang bawat benta, delivery, at pagtatama, pati ang oras.',
          ],
        ),
        slide(
          'inv-adjust',
          ['All is right there, but the shelf is not?', 'Tama roon, pero kulang sa estante?'],
          [
            'Then it left without a sale. Correct the stock, so that you notice the next time.',
            'May lumabas na hindi dumaan sa benta. Itama ang stock para mapansin mo kapag naulit.',
          ],
        ),
      ],
      steps: [
        stock.use(
          'list:first',
          inBoth('Too few of them', 'Kulang ang isang ito'),
          ['Where did the others go? Tap it.', 'Saan napunta ang iba? Pindutin mo.'],
          ['Tap the product', 'Pindutin ang produkto'],
        ),
        stock.press(
          'History',
          'Here is what came in and went out, and when.',
          'Nandito ang pumasok at lumabas, at kung kailan.',
        ),
      ],
    }),
    lesson({
      id: 'inv-po',
      title: ['Order before it runs out', 'Umorder bago maubos'],
      roles,
      slides: [
        slide(
          'inv-list',
          ['See what runs low', 'Tingnan ang paubos na'],
          [
            'At the top of [Inventory] stands how many products are low, and how many are gone.',
            'Nasa itaas ng [Inventory] kung ilang produkto ang paubos at ubos na.',
          ],
        ),
        slide(
          'inv-form',
          ['Be warned in time', 'Mapaalalahanan nang maaga'],
          [
            'Tap a product, then [Low-stock alert]. Type how many you need until the next delivery.',
            'Pindutin ang produkto, tapos ang [Low-stock alert]. I-type kung ilan ang kailangan mo hanggang sa susunod na delivery.',
          ],
        ),
        slide(
          'po-form',
          ['Make the list for your supplier', 'Gumawa ng listahan para sa supplier'],
          [
            'Open [Purchase Orders]. It begins with what is low, so you forget nothing.',
            'Buksan ang [Purchase Orders]. Una roon ang mga paubos na, para wala kang makalimutan.',
          ],
        ),
      ],
    }),
  ],
};

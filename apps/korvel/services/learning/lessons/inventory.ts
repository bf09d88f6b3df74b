/*
 * Teaches stock keeping to those who manage it: correcting one product, counting the whole shop,
 * tracing movements and seeing what to order. Three of the lessons begin with the shared steps of
 * `openStock`, which depend on the edition, and go on with builders for the stock page. The count
 * runs on a page of its own and ends differently depending on the rights of the learner. For that
 * reason the steps are functions, called once edition and rights are known.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { openStock, stock } from './openStock';

/**
 * The constant assertion keeps the names as literals; as plain strings they would not pass as
 * roles.
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * The stock count has another route than the module, so its steps need a builder of their own.
 */
const counting = stepsOn('/korvel/stock-count');

/**
 * The module's route belongs to the module alone: the steps bring their own routes, and two of the
 * lessons leave this page.
 */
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
      // The shared steps come first, so that the product is looked for on the page they open. The
      // sample product is named in the target and in both hints, and these have to change
      // together. The example takes off one broken item, hence “1” in the field for removing.
      steps: (edition) => [
        ...openStock(edition),
        stock.use(
          'button:Sample Tray Eggs',
          inBoth('A broken one', 'May nabasag'),
          ['One of these fell down. Tap it.', 'Nahulog ang isa nito. Pindutin mo.'],
          ['Tap “Sample Tray Eggs”', 'Pindutin ang “Sample Tray Eggs”'],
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
      // The right is asked twice, and both answers must go together: “Apply the count” is
      // confirmed by “Apply”, “Submit for Review” by “Submit”. A mixed pair would wait for a
      // button that does not come. The edition is not needed. The `{name}` in the field's target
      // is handed on as it stands, not filled in here.
      steps: (_, may) => [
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
        // Nobody but the owner applies a count.
        may('roles.manage')
          ? counting.press(
              'Apply the count',
              'Done with counting? Make it your stock.',
              'Tapos na magbilang? Gawin itong stock mo.',
            )
          : counting.press(
              'Submit for Review',
              'Done with counting? The owner looks through it first.',
              'Tapos na magbilang? Titingnan muna ito ng may-ari.',
            ),
        counting.press(
          may('roles.manage') ? 'Apply' : 'Submit',
          'What you left empty stays as it was.',
          'Hindi magagalaw ang iniwan mong blangko.',
        ),
      ],
    }),
    lesson({
      id: 'pos-movement-history',
      title: ['Where did it go?', 'Saan napunta ang stock?'],
      roles,
      // Uses the same sample product as the correction, but goes to its history, so nothing in the
      // stock is changed.
      steps: (edition) => [
        ...openStock(edition),
        stock.use(
          'button:Sample Tray Eggs',
          inBoth('Too few of them', 'Kulang ang isang ito'),
          ['Where did the others go? Tap it.', 'Saan napunta ang iba? Pindutin mo.'],
          ['Tap “Sample Tray Eggs”', 'Pindutin ang “Sample Tray Eggs”'],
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
      // After the opening steps there is nothing to press. “kpi:Low Stock” begins with a lowercase
      // prefix and stays the target as it is, with “Low Stock” as its name; “What to order next”
      // has none and becomes “text:What to order next”. The last step moves to the purchase
      // orders.
      steps: (edition) => [
        ...openStock(edition),
        stock.see('kpi:Low Stock', 'Nearly gone.', 'Paubos na.'),
        stock.see(
          'kpi:Out of Stock',
          'Gone: you sell none of these today.',
          'Ubos na: wala kang maibebenta nito ngayon.',
        ),
        stepsOn('/korvel/purchase-orders').see(
          'What to order next',
          'Your purchase orders begin with these, so you forget nothing.',
          'Una ang mga ito sa listahan mo para sa supplier, para wala kang makalimutan.',
        ),
      ],
    }),
  ],
};

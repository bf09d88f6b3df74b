/*
 * Builds the lessons on the cash drawer: handing over the cash at closing, and checking what was
 * handed over. The first depends on the edition and on the learner's permissions and starts with a
 * sale from the shared steps; the second is a fixed list.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { sellOne, till } from './sellOne';

/**
 * The drawer's steps play at /korvel/cash, while the module itself carries the route
 * /korvel/remittance, so the two paths are changed independently.
 */
const drawer = stepsOn('/korvel/cash');

/** Asked unless the learner takes the cash. */
const whoGetsIt = [
  drawer.type(
    'Name of the recipient',
    'Who gets it? Type “Aling Nena”.',
    'Sino ang tatanggap? I-type ang “Aling Nena”.',
  ),
  drawer.type('Place', 'Where? Type “Store”.', 'Saan? I-type ang “Tindahan”.'),
];

export const remittanceLessons: LearnModule = {
  id: 'remittance',
  label: inBoth('The cash drawer', 'Ang kaha'),
  route: '/korvel/remittance',
  color: '#0F766E',
  tutorials: [
    lesson({
      id: 'remit-submit',
      title: ['Hand over the cash at closing', 'I-remit ang cash pagsara'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      // The practice sale comes first so that there is cash to count. A learner without
      // remittance.approve gets two more steps, recipient and place, between the count and “Hand
      // over”; for one who has it, the empty list adds nothing. They have to stay before the
      // button, since it ends the handover.
      steps: (edition, may) => [
        ...sellOne(edition),
        till.press('New Sale', 'It was the last one for today.', 'Iyon na ang huli ngayong araw.'),
        drawer.tab('Hand Over Cash', 'The day is over.', 'Tapos na ang araw.'),
        drawer.type(
          'Cash counted',
          'Count what is in the drawer. For practice, type what should be there: it stands above.',
          'Bilangin ang nasa kaha. Praktis lang ito, kaya i-type ang dapat na laman: nasa itaas.',
        ),
        ...(may('remittance.approve') ? [] : whoGetsIt),
        drawer.use('button:Hand over', inBoth('The large button', 'Ang malaking button'), [
          'From now on it is no longer on you.',
          'Mula ngayon, wala na ito sa iyo.',
        ]),
      ],
    }),
    lesson({
      id: 'remit-approve',
      title: ['Check what a cashier handed over', 'Tingnan ang ni-remit ng cashier'],
      roles: ['owner', 'branch_sales_manager'],
      steps: [
        drawer.tab('Handed Over', 'Count it yourself first.', 'Bilangin mo muna.'),
        drawer.first(
          ['It waits for you', 'Naghihintay ito sa iyo'],
          'What was expected, what was counted, and what the cashier wrote: all of it is in here.',
          'Nandito ang dapat na laman, ang nabilang, at ang isinulat ng cashier.',
        ),
        drawer.press(
          'Make owner decision',
          'A few pesos are often change; the same gap each day is not.',
          'Ang ilang piso, madalas sukli lang; kung araw-araw, hindi na.',
        ),
        drawer.press(
          'Confirm owner decision',
          'It fits today: accept it. A shortage can also be taken off the pay.',
          'Tugma ngayon: tanggapin. Puwede ring ikaltas sa sahod ang kulang.',
        ),
      ],
    }),
  ],
};

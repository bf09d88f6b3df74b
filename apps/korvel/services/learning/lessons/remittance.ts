import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { sellOne, till } from './sellOne';

const drawer = stepsOn('/korvel/cash');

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
      slides: [
        slide(
          'remit-form',
          ['Before you go home', 'Bago umuwi'],
          [
            'Open [Cashbox] and the tab [Hand Over Cash].',
            'Buksan ang [Cashbox] at ang tab na [Hand Over Cash].',
          ],
        ),
        slide(
          'remit-form',
          ['Count, don’t guess', 'Bilangin, huwag hulaan'],
          [
            'Tap [Count bills and coins] and type how many you have of each. The app adds them up.',
            'Pindutin ang [Count bills and coins] at i-type kung ilan ang bawat isa. App na ang magsusuma.',
          ],
        ),
        slide(
          'remit-form',
          ['Is it too little?', 'Kulang ba?'],
          [
            'Count again. Did somebody buy ice from the drawer? Enter that first, then the rest fits.',
            'Bilangin ulit. May bumili ba ng yelo gamit ang pera sa kaha? Itala muna iyon para tumugma.',
          ],
        ),
        slide(
          'success',
          ['Give it to the owner', 'Ibigay sa may-ari'],
          [
            'Write who gets it and tap [Hand over the cash]. From then on it is no longer on you.',
            'Isulat kung sino ang tatanggap at pindutin ang [Hand over the cash]. Mula noon, wala na ito sa iyo.',
          ],
        ),
      ],
      steps: [
        ...sellOne,
        till.press('New Sale', 'It was the last one for today.', 'Iyon na ang huli ngayong araw.'),
        drawer.tab('Hand Over Cash', 'The day is over.', 'Tapos na ang araw.'),
        drawer.type(
          'Cash counted',
          'Count what is in the drawer. For practice, type what should be there: it stands above.',
          'Bilangin ang nasa kaha. Praktis lang ito, kaya i-type ang dapat na laman: nasa itaas.',
        ),
        drawer.type(
          'Name of the recipient',
          'Who gets it? Type “Aling Nena”.',
          'Sino ang tatanggap? I-type ang “Aling Nena”.',
        ),
        drawer.type('Place', 'Where? Type “Store”.', 'Saan? I-type ang “Tindahan”.'),
        drawer.use('button:Hand over', 'Hand over', [
          'From now on it is no longer on you.',
          'Mula ngayon, wala na ito sa iyo.',
        ]),
      ],
    }),
    lesson({
      id: 'remit-approve',
      title: ['Check what a cashier handed over', 'Tingnan ang ni-remit ng cashier'],
      roles: ['owner', 'branch_sales_manager'],
      slides: [
        slide(
          'remit-approve',
          ['Count it yourself first', 'Bilangin mo muna'],
          [
            'In [Cashbox], open the tab [Handed Over]. What waits for you is marked.',
            'Sa [Cashbox], buksan ang tab na [Handed Over]. May marka ang naghihintay sa iyo.',
          ],
        ),
        slide(
          'remit-approve',
          ['Read what the cashier wrote', 'Basahin ang isinulat ng cashier'],
          [
            'A gap has its reason there. A few pesos are often change; the same gap each day is not.',
            'Nandoon ang dahilan ng kulang. Ang ilang piso, madalas sukli lang; kung araw-araw, hindi na.',
          ],
        ),
        slide(
          'remit-approve',
          ['Decide', 'Magpasya'],
          [
            'Tap [Make owner decision]. You can let a shortage go, or take it off the pay.',
            'Pindutin ang [Make owner decision]. Puwedeng palampasin ang kulang, o ikaltas sa sahod.',
          ],
        ),
      ],
    }),
  ],
};

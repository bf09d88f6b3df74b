import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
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
      slides: [
        slide(
          'pos-void',
          ['The customer is still here', 'Nasa harap mo pa ang customer'],
          [
            'Wrong item, wrong price? Undo all of it, and ring it up again.',
            'Mali ang item o presyo? Bawiin ang buong benta, tapos ulitin nang tama.',
          ],
        ),
        slide(
          'pos-void',
          ['Tap Void on the finished sale', 'Pindutin ang I-void sa tapos na benta'],
          [
            'It says [Void] right below the total. Choose why.',
            'Nasa ilalim ng total ang [Void]. Piliin kung bakit.',
          ],
        ),
        slide(
          'pos-pin',
          ['The owner agrees', 'Papayag ang may-ari'],
          [
            'Tap [Continue → Owner PIN] and let the owner type it. Never tell a PIN to anybody.',
            'Pindutin ang [Continue → Owner PIN] at ipa-type sa may-ari. Huwag ipagsabi ang PIN.',
          ],
        ),
        slide(
          'pos-voided',
          ['Give back the money', 'Ibalik ang bayad'],
          [
            'The sale stays in the list, crossed out. The goods are in your stock again.',
            'Nasa listahan pa rin ang benta, may tatak na void. Balik na sa stock ang paninda.',
          ],
        ),
      ],
      steps: [
        ...sellOne,
        till.use('pos:void', 'Void', [
          'She wanted the other one! Undo the sale.',
          'Iba pala ang gusto niya! Bawiin ang benta.',
        ]),
        till.use(
          'list:reasons',
          inBoth('Why?', 'Bakit?'),
          ['You will be glad to know it next month.', 'Matutuwa kang malaman ito sa susunod na buwan.'],
          ['Tap “Wrong item”', 'Pindutin ang “Maling item”'],
        ),
        till.press(
          'Continue → Owner PIN',
          'In your shop, the owner now types the PIN.',
          'Sa tindahan mo, ita-type na ng may-ari ang PIN.',
        ),
      ],
    }),
    lesson({
      id: 'tx-void',
      title: ['Undo an older sale', 'Bawiin ang dating benta'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      slides: [
        slide(
          'tx-list',
          ['Find the sale', 'Hanapin ang benta'],
          [
            'Open [Transactions]. Type the amount, the item or the receipt number.',
            'Buksan ang [Transactions]. I-type ang halaga, item, o numero ng resibo.',
          ],
        ),
        slide(
          'pos-void',
          ['Open it, and tap Void', 'Buksan, at pindutin ang I-void'],
          [
            'Choose a reason that you will still understand next month. It can’t be changed later.',
            'Pumili ng dahilang maiintindihan mo pa sa isang buwan. Hindi na ito mapapalitan.',
          ],
        ),
        slide(
          'pos-pin',
          ['Call the owner', 'Tawagin ang may-ari'],
          [
            'Only the Owner PIN finishes it. If only one item comes back, use [Refund] instead.',
            'PIN ng may-ari ang tatapos nito. Kung isang item lang ang isinauli, [Refund] ang gamitin.',
          ],
        ),
      ],
      steps: [
        ...sellOne,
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
        sales.use(
          'list:reasons',
          inBoth('Why?', 'Bakit?'),
          ['You will be glad to know it next month.', 'Matutuwa kang malaman ito sa susunod na buwan.'],
          ['Tap “Wrong item”', 'Pindutin ang “Maling item”'],
        ),
        sales.press(
          'Continue → Owner PIN',
          'In your shop, the owner now types the PIN.',
          'Sa tindahan mo, ita-type na ng may-ari ang PIN.',
        ),
      ],
    }),
    lesson({
      id: 'pos-refund',
      title: ['Take back one item', 'Isang item lang ang isinauli'],
      roles: ['owner', 'branch_sales_manager', 'cashier'],
      slides: [
        slide(
          'tx-list',
          ['Ask for the receipt', 'Hingin ang resibo'],
          [
            'Open [Transactions] and find the sale by the number on the receipt.',
            'Buksan ang [Transactions] at hanapin ang benta sa numero ng resibo.',
          ],
        ),
        slide(
          'pos-refund',
          ['Say what came back', 'Piliin ang isinauli'],
          [
            'Tap [Refund], then plus for each piece. You see how much to give back.',
            'Pindutin ang [Refund], tapos ang plus sa bawat piraso. Lalabas kung magkano ang ibabalik.',
          ],
        ),
        slide(
          'pos-refund',
          ['Write why, and give the money', 'Isulat kung bakit, at ibalik ang pera'],
          [
            'The rest of the sale stays as it was. More than they bought can’t be given back.',
            'Hindi magagalaw ang ibang binili. Hindi puwedeng sumobra sa binili niya ang isasauli.',
          ],
        ),
      ],
      steps: [
        ...sellOne,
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
          'button:One more',
          inBoth('One piece', 'Isang piraso'),
          ['One came back. Tap plus once.', 'Isa ang isinauli. Pindutin ang plus nang isang beses.'],
          ['Tap plus', 'Pindutin ang plus'],
        ),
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
      slides: [
        slide(
          'pos-refund',
          ['Look at it first', 'Tingnan muna ito'],
          [
            'Is it still good? Then it goes back on the shelf, and into your stock.',
            'Maayos pa ba? Ibalik sa estante, at sa stock.',
          ],
        ),
        slide(
          'pos-refund',
          ['Good: leave the switch on', 'Maayos: hayaang naka-on'],
          [
            '[Restock returned items] is on. The stock gets back what the customer brings.',
            'Naka-on ang [Restock returned items]. Madadagdag sa stock ang isinauli.',
          ],
        ),
        slide(
          'pos-refund',
          ['Broken: switch it off', 'Sira: i-off ito'],
          [
            'The customer gets the money, but the app won’t count a broken one as stock.',
            'Maibabalik ang bayad, pero hindi bibilanging stock ang sira.',
          ],
        ),
      ],
      steps: [
        ...sellOne,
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
      slides: [
        slide(
          'pos-voided',
          ['As if it had not been sold', 'Parang hindi naibenta'],
          [
            'A void puts all goods of the sale back into the stock. You type nothing.',
            'Ibinabalik ng void sa stock ang lahat ng nasa benta. Wala kang ita-type.',
          ],
        ),
        slide(
          'pos-refund',
          ['The customer keeps some of it', 'Hindi isinauli ang lahat'],
          [
            'Then don’t void. Tap [Refund], and only what came back is counted.',
            'Huwag i-void. Pindutin ang [Refund] para ang isinauli lang ang bibilangin.',
          ],
        ),
        slide(
          'stock-count',
          ['Put them on the shelf, too', 'Ibalik din sa estante'],
          [
            'The app has counted them already. If one is spoiled, tell the owner, who takes it off.',
            'Nabilang na sila ng app. Kung may nasira, sabihin sa may-ari para maibawas.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'tx-analytics',
      title: ['See how people pay', 'Alamin kung paano sila nagbabayad'],
      roles: ['owner', 'branch_sales_manager'],
      slides: [
        slide(
          'tx-list',
          ['Open Analytics', 'Buksan ang Analytics'],
          ['It is the last tab of [Transactions].', 'Ito ang huling tab ng [Transactions].'],
        ),
        slide(
          'reports-chart',
          ['Read the average sale', 'Tingnan ang karaniwang benta'],
          [
            '[Avg. Sale] is what one customer usually spends. It grows when you offer one thing more.',
            'Ang [Avg. Sale] ay ang karaniwang gastos ng isang customer. Tumataas ito kapag may inaalok kang dagdag.',
          ],
        ),
        slide(
          'pos-payment',
          ['Cash, GCash, Maya', 'Cash, GCash, Maya'],
          [
            'Below it stands how much came in each way. Many voids? Open [Voids] and see who made them.',
            'Nasa ibaba kung magkano ang pumasok sa bawat isa. Maraming void? Buksan ang [Voids] at tingnan kung sino ang gumawa.',
          ],
        ),
      ],
    }),
  ],
};

import { lesson, slide, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

const roles = ['owner', 'branch_sales_manager'] as const;

const orders = stepsOn('/korvel/purchase-orders');

export const purchaseOrderLessons: LearnModule = {
  id: 'purchase-orders',
  label: inBoth('Buying from suppliers', 'Pamimili sa supplier'),
  route: '/korvel/purchase-orders',
  color: '#2563EB',
  tutorials: [
    lesson({
      id: 'po-create-draft',
      title: ['Write an order', 'Gumawa ng order sa supplier'],
      roles,
      slides: [
        slide(
          'po-form',
          ['Instead of a slip of paper', 'Kapalit ng listahan sa papel'],
          [
            'Open [Purchase Orders] and tap [New purchase order].',
            'Buksan ang [Purchase Orders] at pindutin ang [New purchase order].',
          ],
        ),
        slide(
          'po-form',
          ['Who, what, how many', 'Kanino, ano, ilan'],
          [
            'Choose the supplier, add the products, and tap [Create order]. You can still change it.',
            'Piliin ang supplier, idagdag ang mga produkto, at pindutin ang [Create order]. Puwede pa itong baguhin.',
          ],
        ),
        slide(
          'po-form',
          ['Send it', 'Ipadala ito'],
          [
            'Tap [Text] to send it to the supplier, then [Mark as sent]. Your stock grows only when it arrives.',
            'Pindutin ang [Text] para ipadala sa supplier, tapos ang [Mark as sent]. Madadagdagan lang ang stock pagdating nito.',
          ],
        ),
      ],
      steps: [
        orders.press(
          'New purchase order',
          'The rice is gone. Write down what to buy.',
          'Ubos na ang bigas. Isulat ang bibilhin.',
        ),
        orders.press('Supplier', 'Who brings it?', 'Sino ang magdadala?'),
        orders.press('+ Add new supplier', 'He is not on the list yet.', 'Wala pa siya sa listahan.'),
        orders.type('Supplier name', 'His name is “Mang Tonyo”.', 'Ang pangalan niya: “Mang Tonyo”.'),
        orders.press(
          'Add Supplier',
          'Next time you only choose him.',
          'Sa susunod, pipiliin mo na lang siya.',
        ),
        orders.type(
          'Add by name, SKU or barcode',
          'What do you need? Type “Rice”.',
          'Ano ang kailangan mo? I-type ang “Rice”.',
        ),
        orders.use(
          'list:matches',
          inBoth('There it is', 'Ayan na'),
          ['Here you also see how many are left.', 'Makikita rin dito kung ilan pa ang natitira.'],
          ['Tap “Sample Rice”', 'Pindutin ang “Sample Rice”'],
        ),
        orders.type('Quantity', 'How many bags? Type “10”.', 'Ilang bag? I-type ang “10”.'),
        orders.press('Create order', 'Done. You can still change it.', 'Tapos na. Puwede pa itong baguhin.'),
        orders.use('button:Mark as sent', 'Mark as sent', [
          'You have texted it to him? Then say so here.',
          'Na-text mo na sa kanya? Markahan dito.',
        ]),
      ],
    }),
    lesson({
      id: 'po-add-item',
      title: ['Add products to an order', 'Magdagdag ng produkto sa order'],
      roles,
      slides: [
        slide(
          'po-form',
          ['Type a few letters', 'Mag-type ng ilang letra'],
          [
            'In the order, type “sar” and tap the sardines. You see how many you still have.',
            'Sa order, i-type ang “sar” at pindutin ang sardinas. Makikita mo kung ilan pa ang natitira.',
          ],
        ),
        slide(
          'po-form',
          ['How many, and for how much', 'Ilan, at magkano'],
          [
            'You don’t know the cost yet? Leave it empty, and enter it when it arrives.',
            'Hindi mo pa alam ang puhunan? Iwanang blangko, at ilagay pagdating.',
          ],
        ),
        slide(
          'inv-form',
          ['Something you have never sold?', 'Ngayon mo lang ibebenta?'],
          [
            'Type its whole name and tap the last line of the list. It needs no product for that.',
            'I-type ang buong pangalan at pindutin ang huling linya ng listahan. Hindi na kailangang gawing produkto muna.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'po-custom-unit',
      title: ['Order by box, sell by piece', 'Kahon ang order, tingi ang benta'],
      roles,
      slides: [
        slide(
          'po-form',
          ['A box is not one can', 'Ang kahon ay hindi isang lata'],
          [
            'In the line of the order, tap [Unit] and choose “box”.',
            'Sa linya ng order, pindutin ang [Unit] at piliin ang “box”.',
          ],
        ),
        slide(
          'po-form',
          ['How many are in it?', 'Ilan ang laman?'],
          [
            'Tap [Pack, customer, remarks] and type how many pieces one box has.',
            'Pindutin ang [Pack, customer, remarks] at i-type kung ilang piraso ang isang kahon.',
          ],
        ),
        slide(
          'po-receive',
          ['It adds up by itself', 'Kusa itong magkukuwenta'],
          [
            'Receive 2 boxes of 48, and there are 96 cans more to sell.',
            'Dalawang kahon na tig-48 ang dumating? 96 na lata ang madadagdag sa stock.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'po-add-supplier',
      title: ['Keep a supplier’s number', 'I-save ang number ng supplier'],
      roles,
      slides: [
        slide(
          'cx-form',
          ['Never look for it again', 'Hindi mo na hahanapin'],
          [
            'In [Purchase Orders], open the tab [Suppliers] and tap [Add Supplier].',
            'Sa [Purchase Orders], buksan ang tab na [Suppliers] at pindutin ang [Add Supplier].',
          ],
        ),
        slide(
          'cx-form',
          ['A name is enough', 'Sapat na ang pangalan'],
          [
            'With the phone number, you can text orders from the app.',
            'Kung may cellphone number, puwede mong i-text ang order mula sa app.',
          ],
        ),
        slide(
          'po-form',
          ['You are writing an order already?', 'Gumagawa ka na ng order?'],
          [
            'Tap [Supplier] there, and then [+ Add new supplier]. Your order stays as it is.',
            'Pindutin doon ang [Supplier], tapos ang [+ Add new supplier]. Hindi mawawala ang order mo.',
          ],
        ),
      ],
      steps: [
        orders.tab('Suppliers', 'All whom you buy from.', 'Lahat ng binibilhan mo.'),
        orders.press('Add Supplier', 'Somebody new brings you goods.', 'May bagong nagde-deliver sa iyo.'),
        orders.type('Supplier name', 'Type “Mang Tonyo”.', 'I-type ang “Mang Tonyo”.'),
        orders.press('Save', 'Now you can order from him.', 'Puwede ka nang umorder sa kanya.'),
      ],
    }),
    lesson({
      id: 'po-mark-received',
      title: ['A delivery has come', 'Dumating na ang delivery'],
      roles,
      slides: [
        slide(
          'po-receive',
          ['Count before the driver leaves', 'Bilangin bago umalis ang driver'],
          [
            'Open the order and tap [Receive delivery].',
            'Buksan ang order at pindutin ang [Receive delivery].',
          ],
        ),
        slide(
          'po-receive',
          ['Enter what really came', 'Ilagay ang totoong dumating'],
          [
            'Ordered 10, but there are 8? Type 8. The rest stays on the list until it comes.',
            'Sampu ang order, walo ang dumating? I-type ang 8. Nasa listahan pa ang kulang hanggang dumating.',
          ],
        ),
        slide(
          'success',
          ['Ready to sell', 'Puwede nang ibenta'],
          [
            'Tap [Receive selected quantities], and it is in your stock.',
            'Pindutin ang [Receive selected quantities], at nasa stock mo na ito.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'po-inventory-receive',
      title: ['Damaged, expired, missing', 'May sira, expired, o kulang'],
      roles,
      slides: [
        slide(
          'po-receive',
          ['Take only what you can sell', 'Tanggapin lang ang mabebenta'],
          [
            'Take the tick off what is damaged, or type a smaller number.',
            'Alisin ang check sa may sira, o liitan ang bilang.',
          ],
        ),
        slide(
          'po-receive',
          ['Write it down', 'Isulat ito'],
          [
            'Under [Delivery note (optional)], write what was wrong. You will need it when you call the supplier.',
            'Sa [Delivery note (optional)], isulat kung ano ang mali. Kakailanganin mo ito pagtawag sa supplier.',
          ],
        ),
        slide(
          'inv-form',
          ['Does it expire?', 'May expiry ba?'],
          [
            'Enter the date on the pack. The app then warns you, and the till takes what expires first.',
            'Ilagay ang petsa sa pakete. Papaalalahanan ka ng app, at uunahin ng POS ang unang mag-e-expire.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'po-expense',
      title: ['What you paid is an expense', 'Gastos ang binayad mo sa supplier'],
      roles: ['owner'],
      slides: [
        slide(
          'expense-form',
          ['Know what is left for you', 'Alamin kung magkano ang natira'],
          [
            'What you sold, minus what you paid: for that, deliveries have to be among your expenses.',
            'Benta, bawas ang binayad: kaya dapat kasama sa gastos ang mga delivery.',
          ],
        ),
        slide(
          'po-receive',
          ['One tap, no typing', 'Isang pindot, walang ita-type'],
          [
            'Open an order that has arrived and tap [Record expense]. The total is filled in.',
            'Buksan ang dumating na order at pindutin ang [Record expense]. Nakalagay na ang total.',
          ],
        ),
        slide(
          'reports-breakdown',
          ['You pay later?', 'Sa susunod ka pa magbabayad?'],
          [
            'Choose [Record only]. No money leaves the drawer.',
            'Piliin ang [Record only]. Walang perang lalabas sa kaha.',
          ],
        ),
      ],
    }),
    lesson({
      id: 'po-expense-cash',
      title: ['Pay a supplier from the drawer', 'Bayaran ang supplier mula sa kaha'],
      roles: ['owner'],
      slides: [
        slide(
          'expense-form',
          ['The driver wants his money now', 'Naniningil na ang driver'],
          ['Take it out of the drawer, but tell the app, too.', 'Kunin sa kaha, pero itala rin sa app.'],
        ),
        slide(
          'po-receive',
          ['Record and pay', 'Itala at bayaran'],
          [
            'Open the order, tap [Record expense] and choose [Record and pay from the drawer].',
            'Buksan ang order, pindutin ang [Record expense], at piliin ang [Record and pay from the drawer].',
          ],
        ),
        slide(
          'remit-form',
          ['Otherwise the cashier is short', 'Kung hindi, lalabas na kulang ang cashier'],
          [
            'At closing, the app then expects less cash, and nobody has to explain the gap.',
            'Pagsara, alam na ng app na nabawasan ang cash. Walang kailangang magpaliwanag.',
          ],
        ),
      ],
    }),
  ],
};

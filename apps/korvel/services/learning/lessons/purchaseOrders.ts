/*
 * Builds the lessons on buying from suppliers, from writing an order to receiving it and recording
 * what it cost. All steps come from one maker bound to the purchase orders page. Shared runs of
 * steps lead to an order on its way or to one that has arrived, and small functions supply steps
 * whose words differ from lesson to lesson. The lists are put together once at load, so lessons
 * that share a run hold the very same step objects.
 */
import { lesson, stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

/**
 * Writing and receiving orders is taught to both roles. The two lessons on recording the expense
 * say ['owner'] themselves and stay closed to managers if this list grows.
 */
const roles = ['owner', 'branch_sales_manager'] as const;

/**
 * The module's route below repeats this path; a renamed page needs both changed.
 */
const orders = stepsOn('/korvel/purchase-orders');

/**
 * Opens the three lessons that write an order. It has to come before findGoods, which types into
 * the order that this step begins.
 */
const newOrder = orders.press(
  'New purchase order',
  'The shelf is getting empty. Write down what to buy.',
  'Paubos na ang paninda. Isulat ang bibilhin.',
);

/** Puts one of the sample goods into the order. */
const findGoods = (name: string, ...text: readonly [english: string, filipino: string]) => [
  orders.type('Add by name, SKU or barcode', ...text),
  orders.press(
    `Sample ${name}`,
    'There it is. Here you also see how many are left.',
    'Ayan na. Makikita rin dito kung ilan pa ang natitira.',
  ),
];

/**
 * Label and hint are fixed, and the caller gives the sentences, because the number to type
 * differs: “8” when ten were ordered and two are still to come, “1” when a bag is torn. {product}
 * is plain text in a quoted string, passed on to use with its braces, not filled in here.
 */
const howMany = (...text: readonly [english: string, filipino: string]) =>
  orders.use('field:Quantity received for {product}', inBoth('How many came', 'Ilan ang dumating'), text, [
    'Type it here',
    'I-type dito',
  ]);

/**
 * Leads from the list of sent orders into the form for receiving, where both lessons on deliveries
 * go on with howMany. The middle step names no order, just a title and a sentence. Its ten bags of
 * rice match the “Ordered 10” told in the lesson on a delivery that has come, so the two numbers
 * have to change together.
 */
const onItsWay = [
  orders.tab(
    'Sent',
    'What you ordered, and what has not come yet.',
    'Ang inorder mo na hindi pa dumarating.',
  ),
  orders.first(
    ['The truck is here', 'Nandito na ang delivery'],
    'Ten bags of rice: open the order.',
    'Sampung sako ng bigas: buksan ang order.',
  ),
  orders.press('Receive delivery', 'Count before the driver leaves.', 'Bilangin bago umalis ang driver.'),
];

/**
 * Both lessons on expenses start here and differ in their last press alone: one records the cost
 * and leaves the drawer as it is, the other also pays from it. The goods have to be received
 * first, which is why this starts from “Received” and not from “Sent”.
 */
const whatCame = [
  orders.tab('Received', 'What has arrived.', 'Ang mga dumating na.'),
  orders.first(
    ['A tray of eggs', 'Isang tray ng itlog'],
    'It came, but nobody has written down what it cost.',
    'Dumating na ito, pero hindi pa naitala ang gastos.',
  ),
  orders.press(
    'Record expense',
    'What you sold, minus what you paid: that is what is left for you.',
    'Benta, bawas ang binayad: iyon ang natitira sa iyo.',
  ),
];

/**
 * An order passes through stages, and the lessons follow them: created, marked as sent, received.
 * Sending adds nothing to the stock, which grows on arrival, as the last step of the first lesson
 * says. Supplier buttons differ by place: within an order “Add Supplier” comes after the name and
 * confirms it, while on the suppliers tab it comes before the name and “Save” confirms. In the
 * lesson on boxes, the figures have to agree: 2 boxes of 48 pieces make 96 more to sell. Changing
 * one number means changing it in both languages.
 */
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
      steps: [
        newOrder,
        orders.press('Supplier', 'Who brings it?', 'Sino ang magdadala?'),
        orders.press('+ Add new supplier', 'He is not on the list yet.', 'Wala pa siya sa listahan.'),
        orders.type('Supplier name', 'His name is “Mang Tonyo”.', 'Ang pangalan niya: “Mang Tonyo”.'),
        orders.press(
          'Add Supplier',
          'Next time you only choose him.',
          'Sa susunod, pipiliin mo na lang siya.',
        ),
        ...findGoods(
          'Rice 5kg',
          'What do you need? Type “Rice”.',
          'Ano ang kailangan mo? I-type ang “Rice”.',
        ),
        orders.see(
          'field:Quantity',
          'It proposes as many as you usually need. Change it as you like.',
          'May mungkahing dami, ayon sa karaniwan mong kailangan. Palitan kung gusto mo.',
        ),
        orders.press('Create order', 'Done. You can still change it.', 'Tapos na. Puwede pa itong baguhin.'),
        orders.press(
          'Mark as sent',
          'You have texted it to him? Then say so here. Your stock grows only when it arrives.',
          'Na-text mo na sa kanya? Markahan dito. Madadagdagan lang ang stock pagdating nito.',
        ),
      ],
    }),
    lesson({
      id: 'po-mark-received',
      title: ['A delivery has come', 'Dumating na ang delivery'],
      roles,
      steps: [
        ...onItsWay,
        howMany(
          'Ordered 10, but there are 8? Type “8”. The rest stays on the list until it comes.',
          'Sampu ang order, walo ang dumating? I-type ang “8”. Nasa listahan pa ang kulang hanggang dumating.',
        ),
        orders.press(
          'Receive selected quantities',
          'It is in your stock, and can be sold.',
          'Nasa stock mo na ito, at puwede nang ibenta.',
        ),
      ],
    }),
    lesson({
      id: 'po-inventory-receive',
      title: ['Damaged, expired, missing', 'May sira, expired, o kulang'],
      roles,
      steps: [
        ...onItsWay,
        howMany(
          'One bag is torn: take only what you can sell. Type “1”.',
          'May punit na sako: tanggapin lang ang mabebenta. I-type ang “1”.',
        ),
        orders.type(
          'Delivery note (optional)',
          'Write “Torn”. You will need it when you call the supplier.',
          'Isulat ang “Punit”. Kakailanganin mo ito pagtawag sa supplier.',
        ),
        orders.see(
          'field:Expiry of {product}',
          'Is there a date on the pack? Enter it here, and the app warns you in time.',
          'May petsa ba sa pakete? Ilagay dito, at papaalalahanan ka ng app.',
        ),
        orders.press(
          'Receive selected quantities',
          'Only the good ones are in your stock.',
          'Ang maayos lang ang nasa stock mo.',
        ),
      ],
    }),
    lesson({
      id: 'po-expense',
      title: ['What you paid is an expense', 'Gastos ang binayad mo sa supplier'],
      roles: ['owner'],
      steps: [
        ...whatCame,
        orders.press(
          'Record only',
          'The total is filled in. No money leaves the drawer.',
          'Nakalagay na ang total. Walang perang lalabas sa kaha.',
        ),
      ],
    }),
    lesson({
      id: 'po-expense-cash',
      title: ['Pay a supplier from the drawer', 'Bayaran ang supplier mula sa kaha'],
      roles: ['owner'],
      steps: [
        ...whatCame,
        orders.press(
          'Record and pay from the drawer',
          'The driver wants his money now. At closing, the app expects less cash, and nobody is short.',
          'Naniningil na ang driver. Pagsara, alam na ng app na nabawasan ang cash, at walang lalabas na kulang.',
        ),
      ],
    }),
    lesson({
      id: 'po-add-item',
      title: ['Add products to an order', 'Magdagdag ng produkto sa order'],
      roles,
      steps: [
        newOrder,
        ...findGoods(
          'Tray Eggs',
          'A few letters are enough. Type “egg”.',
          'Ilang letra lang, sapat na. I-type ang “egg”.',
        ),
        orders.type('Quantity', 'How many? Type “60”.', 'Ilan? I-type ang “60”.'),
        orders.see(
          'field:Add by name, SKU or barcode',
          'Add the next one here. You have never sold it? Type its whole name and tap the last line.',
          'Dito idagdag ang susunod. Ngayon mo lang ibebenta? I-type ang buong pangalan at pindutin ang huling linya.',
        ),
      ],
    }),
    lesson({
      id: 'po-custom-unit',
      title: ['Order by box, sell by piece', 'Kahon ang order, tingi ang benta'],
      roles,
      steps: [
        newOrder,
        ...findGoods(
          'Canned Goods',
          'You buy cans by the box. Type “can”.',
          'Isang kahon ang bili mo sa lata. I-type ang “can”.',
        ),
        orders.press('Unit', 'A box is not one can.', 'Ang kahon ay hindi isang lata.'),
        orders.use(
          'button:box',
          inBoth('Box', 'Kahon'),
          ['That is how your supplier sells it.', 'Ganito magbenta ang supplier mo.'],
          ['Tap “box”', 'Pindutin ang “box”'],
        ),
        orders.press(
          'Pack, customer, remarks',
          'Here you say how many pieces one box has. Two boxes of 48, and there are 96 more to sell.',
          'Dito ilalagay kung ilang piraso ang isang kahon. Dalawang kahon na tig-48, 96 ang madadagdag.',
        ),
      ],
    }),
    lesson({
      id: 'po-add-supplier',
      title: ['Keep a supplier’s number', 'I-save ang number ng supplier'],
      roles,
      steps: [
        orders.tab('Suppliers', 'All whom you buy from.', 'Lahat ng binibilhan mo.'),
        orders.press('Add Supplier', 'Somebody new brings you goods.', 'May bagong nagde-deliver sa iyo.'),
        orders.type('Supplier name', 'Type “Mang Tonyo”.', 'I-type ang “Mang Tonyo”.'),
        orders.press(
          'Save',
          'Now you can order from him. With his number, you can text him the order.',
          'Puwede ka nang umorder sa kanya. Kung may number, puwede mong i-text ang order.',
        ),
      ],
    }),
  ],
};

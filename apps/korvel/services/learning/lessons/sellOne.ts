import type { Edition } from '@/apps/korvel/services/editions/edition';
import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { GuidedStep } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

export const till = stepsOn('/korvel/pos');
const tables = stepsOn('/korvel/pos?workspace=tables');

export const tapProduct = till.use(
  'pos:product',
  inBoth('A customer', 'Isang customer'),
  ['She wants one of these. Tap it.', 'Bibili siya ng isa nito. Pindutin mo.'],
  ['Tap the picture', 'Pindutin ang larawan'],
);

/** What a clinic sells belongs to a patient. */
const choosePatient = [
  till.use('pos:choose-customer', 'Choose the patient', ['Who pays?', 'Sino ang magbabayad?']),
  till.use(
    'pos:find-customer',
    inBoth('Who is it?', 'Sino ang pasyente?'),
    ['Type “Nena”.', 'I-type ang “Nena”.'],
    ['Type it here', 'I-type dito'],
  ),
  till.press('Aling Nena', 'There she is.', 'Ayan siya.'),
];

/** Lessons about a sale begin with these steps: in the practice shop, none was made yet. */
export const sellOne = (
  { hasPatients }: Edition,
  tapWhat: GuidedStep = tapProduct,
): readonly GuidedStep[] => [
  tapWhat,
  till.use('pos:charge', inBoth('Charge', 'Singilin'), ['She wants to pay.', 'Magbabayad na siya.']),
  ...(hasPatients ? choosePatient : []),
  till.use(
    'pos:cash',
    inBoth('Cash received', 'Perang inabot'),
    ['She hands you a bill. Tap how much it is.', 'Inabot niya ang pera. Pindutin kung magkano.'],
    ['Tap +100', 'Pindutin ang +100'],
  ),
  till.use('pos:complete', 'Complete Sale', ['Finish the sale.', 'Tapusin ang benta.']),
];

/** The practice shop has one thing that is made to order. */
export const tapDish = till.press('Sample Bottled Drink', 'One of these, please.', 'Isa nga nito.');

/** Guests sit down, and the kitchen hears what they want. */
export const orderForTable = (table: string) => [
  tables.press('New Order', 'New guests sit down.', 'May bagong guest na naupo.'),
  tapDish,
  till.use('button:Cart ({count})', 'Cart', ['Look at what they ordered.', 'Tingnan ang order nila.']),
  till.use(
    'button:Order Details',
    inBoth('Which table?', 'Anong mesa?'),
    ['The kitchen has to know where it goes.', 'Dapat alam ng kusina kung saan ihahatid.'],
    ['Tap the line at the top', 'Pindutin ang linya sa itaas'],
  ),
  till.type('Table / Counter', `Type “${table}”.`, `I-type ang “${table}”.`),
  till.press('Done', 'The table is set.', 'Nakalagay na ang mesa.'),
  till.press(
    'Send to kitchen',
    'The cook has it now. They pay later.',
    'Nasa kusinero na ito. Mamaya pa sila magbabayad.',
  ),
];

export const openBills = till.use('button:Open bills ({count})', inBoth('Open bills', 'Bukas na bill'), [
  '“Bill, please!” Here it is.',
  '“Bill out po!” Nandito ito.',
]);

import type { Edition } from '@/apps/korvel/services/editions/edition';
import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { GuidedStep } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';

export const till = stepsOn('/korvel/pos');

export const tapProduct = till.use(
  'pos:product',
  inBoth('A customer', 'Isang customer'),
  ['She wants one of these. Tap it.', 'Bibili siya ng isa nito. Pindutin mo.'],
  ['Tap the picture', 'Pindutin ang larawan'],
);

/** What a clinic sells belongs to a patient. */
const choosePatient = [
  till.use('pos:choose-customer', 'Choose the patient', ['Who pays?', 'Sino ang magbabayad?']),
  till.press('Aling Nena', 'There she is.', 'Ayan siya.'),
];

/** Lessons about a sale begin with these steps: in the practice shop, none was made yet. */
export const sellOne = ({ hasPatients }: Edition): readonly GuidedStep[] => [
  tapProduct,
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

/*
 * Builds the ordered walkthrough that leads a new shop from the dashboard to its first printed
 * receipt, fitted to the edition it is given. The edition is first reduced to one kind of wares,
 * and that kind picks the texts and decides which extra steps are spread into the common list. All
 * steps but the first are on the till page. Without extras there are ten steps; goods add one,
 * weighed work adds two, and an edition with patients adds four. The order matters, because a step
 * points at a control that the steps before it bring about.
 */
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { tillWordsOf } from '@/apps/korvel/services/pos/tillWords';
import { inBoth } from '@/platform/values/inBoth';
import type { GuidedStep } from './tutorials';

/**
 * Only the opening step has this route; it stands on the dashboard and points at the way to the
 * till.
 */
const home = '/korvel/dashboard';
/**
 * Serves twice: as the route of the till steps, and as the target of the dashboard step that leads
 * there.
 */
const till = '/korvel/pos';

/**
 * Keys of the text table below. A new kind has to get its texts there before the code compiles.
 */
type Wares = 'goods' | 'dish' | 'service' | 'weighed';

/**
 * The order of the tests decides: an edition with both food and work counts as a dish, and one
 * with neither falls through to goods. Whether work is weighed is asked only once food is ruled
 * out.
 */
function waresOf({ food, work }: Edition): Wares {
  if (food) return 'dish';
  if (work) return work.isWeighed ? 'weighed' : 'service';
  return 'goods';
}

/**
 * The `satisfies` clause makes a missing kind a compile error, but since it asks only for an
 * object, a missing text shows up where it is read. The suggested prices fit the later “+100”
 * step: coffee at 15 leaves 85 in change, and three kilos of laundry at 30 come to 90 and leave
 * 10. A suggestion above 100 would no longer be covered by that one tap.
 */
const OF = {
  goods: {
    add: inBoth(
      'Your shelf is still empty. Put one product on it.',
      'Wala pang laman ang tindahan. Maglagay ng isang paninda.',
    ),
    name: inBoth('What do you sell? Type “Coffee”.', 'Ano ang tinda mo? I-type ang “Kape”.'),
    price: inBoth('What does one cost? Type “15”.', 'Magkano ang isa? I-type ang “15”.'),
    tap: inBoth(
      'A customer buys one. Tap it once.',
      'May bumibili ng isa. Pindutin mo ito nang isang beses.',
    ),
  },
  dish: {
    add: inBoth(
      'Your menu is still empty. Put one item on it.',
      'Wala pang laman ang menu. Maglagay ng isa.',
    ),
    name: inBoth('What do you serve? Type “Coffee”.', 'Ano ang binebenta mo? I-type ang “Kape”.'),
    price: inBoth('What does one cost? Type “50”.', 'Magkano ang isa? I-type ang “50”.'),
    tap: inBoth('A guest orders one. Tap it once.', 'May umorder ng isa. Pindutin mo ito nang isang beses.'),
  },
  service: {
    add: inBoth(
      'Nothing to sell yet. Add one of your services.',
      'Wala pang maibebenta. Idagdag ang isa sa mga serbisyo mo.',
    ),
    name: inBoth(
      'What do you do for people? Type its name.',
      'Anong serbisyo ang ginagawa mo? I-type ang pangalan.',
    ),
    price: inBoth('What does it cost? Type “80”.', 'Magkano ito? I-type ang “80”.'),
    tap: inBoth(
      'A customer wants it. Tap it once.',
      'May customer na gusto nito. Pindutin mo ito nang isang beses.',
    ),
  },
  weighed: {
    add: inBoth(
      'Nothing to sell yet. Add one of your services.',
      'Wala pang maibebenta. Idagdag ang isa sa mga serbisyo mo.',
    ),
    name: inBoth(
      'What do you wash? Type “Wash and fold”.',
      'Ano ang nilalabhan mo? I-type ang “Laba at tupi”.',
    ),
    price: inBoth('What does one kilo cost? Type “30”.', 'Magkano ang isang kilo? I-type ang “30”.'),
    tap: inBoth(
      'A customer brings laundry. Tap it once.',
      'May nagdala ng labada. Pindutin mo ito nang isang beses.',
    ),
  },
} as const satisfies Record<Wares, object>;

const atTill = (target: string, name: string, text: string, todo?: string): GuidedStep => ({
  route: till,
  target,
  name,
  text,
  todo,
});

/**
 * Shared by the steps that ask for typing, so that they word it alike.
 */
const typeHere = inBoth('Type it here', 'I-type dito');

/**
 * Spread in for goods only, between price and save: the number has to be entered while the product
 * is still being filled in.
 */
const howMany = atTill(
  'product:stock',
  inBoth('How many', 'Ilan'),
  inBoth('How many are on your shelf? Type “10”.', 'Ilan ang nasa tindahan mo? I-type ang “10”.'),
  typeHere,
);

/**
 * Goes between tapping the service and charging, because the amount depends on the weight. The
 * three kilos of the text and of the “Tap 3 kg” hint must stay the same number, and so must the
 * sum worked out from them.
 */
const weigh = [
  atTill(
    'pos:weight',
    inBoth('How heavy', 'Ilang kilo'),
    inBoth('Put the bag on the scale. It says three kilos.', 'Ilagay ang labada sa timbangan. Tatlong kilo.'),
    inBoth('Tap 3 kg', 'Pindutin ang 3 kg'),
  ),
  atTill('pos:line-done', 'Done', inBoth('That is all they brought.', 'Iyan lang ang dala ng customer.')),
];

/**
 * Goes after charging and before the cash. The four steps hang together: choose, type a name, add
 * it as new, save. The later texts speak of “Nena”, so the name suggested for typing can't be
 * changed alone.
 */
const findPatient = [
  atTill(
    'pos:choose-customer',
    'Choose the patient',
    inBoth('What a clinic sells belongs to a patient.', 'Sa clinic, may pasyente ang bawat benta.'),
  ),
  atTill(
    'pos:find-customer',
    inBoth('Who is it?', 'Sino ang pasyente?'),
    inBoth('Type the first name: “Nena”.', 'I-type ang pangalan: “Nena”.'),
    typeHere,
  ),
  atTill(
    'pos:add-customer',
    inBoth('A new patient', 'Bagong pasyente'),
    inBoth('Nena is here for the first time.', 'Unang beses pa lang ni Nena dito.'),
    inBoth('Tap what is lit', 'Pindutin ang nakailaw'),
  ),
  atTill(
    'pos:save-customer',
    'Add patient',
    inBoth('Her name is enough for now.', 'Sapat na muna ang pangalan niya.'),
  ),
];

/**
 * The steps to a first sale. Each control comes to be usable by the one before: somebody who reloads, or goes
 * another way, is led on from where they are.
 */
export function firstSaleSteps(edition: Edition): readonly GuidedStep[] {
  // Worked out once, so that the texts, the label of the save button and the extra steps agree on
  // what is sold.
  const wares = waresOf(edition);
  const words = OF[wares];
  // Weighed work is a service too: it gets “Save service”, though its texts and its two weighing
  // steps are its own.
  const isService = wares === 'service' || wares === 'weighed';
  return [
    {
      route: home,
      target: till,
      name: 'Sell',
      text: inBoth('Here you sell.', 'Dito ka nagbebenta.'),
    },
    atTill('pos:add-first', tillWordsOf(edition.id).addFirst, words.add),
    atTill('product:name', inBoth('Name', 'Pangalan'), words.name, typeHere),
    atTill('product:price', inBoth('Price', 'Presyo'), words.price, typeHere),
    ...(wares === 'goods' ? [howMany] : []),
    atTill(
      'product:save',
      isService ? 'Save service' : 'Save product',
      inBoth('Save it, and it is ready to be sold.', 'I-save ito, at puwede na itong ibenta.'),
    ),
    atTill(
      'pos:product',
      inBoth('Your first customer', 'Ang una mong customer'),
      words.tap,
      inBoth('Tap the picture', 'Pindutin ang larawan'),
    ),
    ...(wares === 'weighed' ? weigh : []),
    atTill(
      'pos:charge',
      inBoth('Charge', 'Singilin'),
      inBoth('This is what the customer has to pay.', 'Ito ang babayaran ng customer.'),
    ),
    ...(edition.hasPatients ? findPatient : []),
    atTill(
      'pos:cash',
      inBoth('Cash received', 'Perang inabot'),
      inBoth(
        'The customer hands you a bill. Tap how much it is, and see the change.',
        'Inabot sa iyo ang bayad. Pindutin kung magkano, at lalabas ang sukli.',
      ),
      inBoth('Tap +100', 'Pindutin ang +100'),
    ),
    atTill(
      'pos:complete',
      'Complete Sale',
      inBoth('The money is in your hand: finish the sale.', 'Hawak mo na ang bayad: tapusin ang benta.'),
    ),
    atTill(
      'pos:print',
      'Print',
      inBoth(
        'Sold! Give back the change, then print the receipt.',
        'Nabenta na! Ibigay ang sukli, tapos i-print ang resibo.',
      ),
    ),
  ];
}

import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule, LearnTutorial } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { openBills, orderForTable, sellOne, tapDish, till } from './sellOne';

type Both = readonly [english: string, filipino: string];

interface TradeModule extends Pick<LearnModule, 'id' | 'route' | 'color'>, Pick<LearnTutorial, 'steps'> {
  label: Both;
  lesson: string;
  title: Both;
}

/** One page, one lesson. */
const tradeModule = ({ label, lesson, title, steps, ...module }: TradeModule): LearnModule => ({
  ...module,
  label: inBoth(...label),
  tutorials: [
    {
      id: lesson,
      title: inBoth(...title),
      duration: '~1 min',
      roles: ['owner', 'branch_sales_manager', 'cashier', 'customer_service', 'all'],
      steps,
    },
  ],
});

const menu = stepsOn('/korvel/menu');
const patients = stepsOn('/korvel/clinic');
const services = stepsOn('/korvel/clinic-services');
const gym = stepsOn('/korvel/operations');
const laundry = stepsOn('/korvel/operations');
const orders = stepsOn('/korvel/pos?workspace=tables');
const queue = stepsOn('/korvel/preparation');
const visits = stepsOn('/korvel/clinic-appointments');
const passes = stepsOn('/korvel/loyalty');

/** The modules of what only one trade has, by trade. They follow the first module. */
export const VERTICAL_LEARN_MODULES: Partial<Record<BusinessVerticalId, readonly LearnModule[]>> = {
  cafe: [
    tradeModule({
      id: 'cafe-menu',
      label: ['Menu & Recipes', 'Menu at recipe'],
      route: '/korvel/menu',
      color: '#0EA5A4',
      lesson: 'cafe-menu-recipe',
      title: ['Set up a menu recipe', 'Gumawa ng recipe sa menu'],
      steps: [
        menu.press('Add menu item', 'You have a new drink.', 'May bago kang inumin.'),
        menu.type('Menu name', 'Type “Iced Latte”.', 'I-type ang “Iced Latte”.'),
        menu.type(
          'Price',
          'What does one cup cost? Type “110”.',
          'Magkano ang isang baso? I-type ang “110”.',
        ),
        menu.press(
          'Recipe and stock',
          'Here you say what goes into one cup. You can also do that tomorrow.',
          'Dito ilalagay ang laman ng isang baso. Puwede ring bukas na.',
        ),
        menu.press('Add to menu', 'It can be sold from now on.', 'Puwede na itong ibenta.'),
      ],
    }),
    tradeModule({
      id: 'cafe-queue',
      label: ['Barista Queue', 'Pila ng barista'],
      route: '/korvel/preparation',
      color: '#0F766E',
      lesson: 'cafe-barista-queue',
      title: ['Use the barista queue', 'Gamitin ang pila ng barista'],
      steps: (edition) => [
        ...sellOne(edition, tapDish),
        till.press('New Sale', 'Somebody has to make it now.', 'May kailangang gumawa nito.'),
        queue.press(
          'Start',
          'Her order came by itself, with a sound. You begin to make it.',
          'Kusang pumasok ang order niya, may tunog pa. Sinisimulan mo na ito.',
        ),
        queue.press(
          'Mark ready',
          'It is on the counter. Nobody has to shout.',
          'Nasa counter na. Walang kailangang sumigaw.',
        ),
      ],
    }),
  ],
  resto: [
    tradeModule({
      id: 'resto-tables',
      label: ['Tables & Open Bills', 'Mga mesa at bukas na bill'],
      route: '/korvel/operations',
      color: '#F97316',
      lesson: 'resto-open-bill',
      title: ['Manage a table and open bill', 'Asikasuhin ang mesa at ang bill nito'],
      steps: [...orderForTable('7'), openBills],
    }),
    tradeModule({
      id: 'resto-kitchen',
      label: ['Kitchen Queue', 'Pila sa kusina'],
      route: '/korvel/preparation',
      color: '#EA580C',
      lesson: 'resto-kitchen-queue',
      title: ['Use the kitchen queue', 'Gamitin ang pila sa kusina'],
      steps: [
        ...orderForTable('8'),
        queue.press(
          'Start',
          'The order that waits longest comes first. It is on the stove now.',
          'Una ang pinakamatagal nang naghihintay. Nakasalang na ito.',
        ),
        queue.press(
          'Mark ready',
          'It can be served, and the waiter sees it at once.',
          'Puwede nang ihain, at makikita agad ng waiter.',
        ),
      ],
    }),
  ],
  hardware: [
    tradeModule({
      id: 'hardware-operations',
      label: ['Orders & Fulfillment', 'Mga order at paglabas'],
      route: '/korvel/pos?workspace=tables',
      color: '#475569',
      lesson: 'hardware-order',
      title: ['Create and fulfill an order', 'Gumawa at maglabas ng order'],
      steps: [
        orders.press('New Order', 'A contractor calls.', 'Tumawag ang contractor.'),
        till.use(
          'pos:product',
          inBoth('His order', 'Ang order niya'),
          ['He needs one of these.', 'Kailangan niya ng isa nito.'],
          ['Tap the picture', 'Pindutin ang larawan'],
        ),
        till.use('button:Cart ({count})', 'Cart', [
          'He comes for it on Friday.',
          'Kukunin niya ito sa Biyernes.',
        ]),
        till.press('Park', 'Put it aside until then.', 'Itabi muna hanggang doon.'),
        till.use('button:Parked ({count})', inBoth('Parked', 'Nakatabi'), [
          'It is Friday, and his truck is here.',
          'Biyernes na, at nandito ang truck niya.',
        ]),
      ],
    }),
  ],
  fitness: [
    tradeModule({
      id: 'fitness-members',
      label: ['Members & Entitlements', 'Mga member at benepisyo'],
      route: '/korvel/operations',
      color: '#7C3AED',
      lesson: 'fitness-membership',
      title: ['Add a membership or class pack', 'Magdagdag ng membership o class pack'],
      steps: [
        gym.press(
          'Add membership or class pack',
          'Somebody wants to train for a month.',
          'May gustong mag-gym nang isang buwan.',
        ),
        gym.use(
          'pos:find-customer',
          'Member',
          ['Who is it? Type “Nena”.', 'Sino siya? I-type ang “Nena”.'],
          ['Type it here', 'I-type dito'],
        ),
        gym.use(
          'list:customers',
          inBoth('Aling Nena', 'Aling Nena'),
          ['There she is.', 'Ayan siya.'],
          ['Tap her name', 'Pindutin ang pangalan niya'],
        ),
        gym.type(
          'Plan / package *',
          'What did she pay for? Type “Monthly”.',
          'Ano ang binayaran niya? I-type ang “Monthly”.',
        ),
        gym.press(
          'Add entitlement',
          'From now on you only tap “Check in” when she comes.',
          'Mula ngayon, “I-check in” na lang ang pipindutin pagdating niya.',
        ),
      ],
    }),
  ],
  clinic: [
    tradeModule({
      id: 'clinic-patients',
      label: ['Patients', 'Mga pasyente'],
      route: '/korvel/clinic',
      color: '#0891B2',
      lesson: 'clinic-patient-record',
      title: ['Use the patient workspace', 'Gamitin ang record ng pasyente'],
      steps: [
        patients.press('Add patient', 'Somebody comes for the first time.', 'May bagong pasyente.'),
        patients.use(
          'field:Patient name',
          inBoth('Name', 'Pangalan'),
          ['Type “Ana Reyes”.', 'I-type ang “Ana Reyes”.'],
          ['Type it here', 'I-type dito'],
        ),
        patients.press(
          'Add patient',
          'The rest can be asked while she waits.',
          'Puwedeng itanong ang iba habang naghihintay siya.',
        ),
      ],
    }),
    tradeModule({
      id: 'clinic-appointments',
      label: ['Appointments & Queue', 'Appointment at pila'],
      route: '/korvel/clinic-appointments',
      color: '#0E7490',
      lesson: 'clinic-appointment',
      title: ['Schedule without double booking', 'Mag-schedule nang walang sabay'],
      steps: [
        visits.press('Appointment', 'Somebody calls for tomorrow.', 'May tumawag para bukas.'),
        visits.press('Aling Nena', 'Who is it?', 'Sino ang pasyente?'),
        visits.see('button:Service', 'What does she come for?', 'Para saan ang punta niya?'),
        visits.see(
          'button:Provider',
          'And to whom? Only hours that are free can be taken.',
          'At kanino? Bakanteng oras lang ang makukuha.',
        ),
        visits.see(
          'button:Save appointment',
          'On that day she stands in the queue. Nobody has to call out names.',
          'Sa araw na iyon, nasa pila na siya. Walang kailangang magtawag.',
        ),
      ],
    }),
    tradeModule({
      id: 'clinic-services',
      label: ['Services & Providers', 'Serbisyo at provider'],
      route: '/korvel/clinic-services',
      color: '#155E75',
      lesson: 'clinic-service-provider',
      title: ['Set up services and providers', 'Ilagay ang mga serbisyo at doktor'],
      steps: [
        services.press(
          'Add service',
          'Patients ask for something new.',
          'May bagong hinahanap ang mga pasyente.',
        ),
        services.type('Name', 'Type “Cleaning”.', 'I-type ang “Cleaning”.'),
        services.type('Price', 'What does it cost? Type “800”.', 'Magkano ito? I-type ang “800”.'),
        services.press(
          'Save',
          'It can be booked and paid from now on.',
          'Puwede na itong i-schedule at singilin.',
        ),
      ],
    }),
  ],
  laundry: [
    tradeModule({
      id: 'laundry-orders',
      label: ['Orders & Processing', 'Mga order at proseso'],
      route: '/korvel/operations',
      color: '#1677D2',
      lesson: 'laundry-intake',
      title: ['Create and process a laundry ticket', 'Tumanggap at maglaba'],
      steps: [
        laundry.press('Receive a load', 'A customer brings a bag.', 'May nagdala ng labada.'),
        laundry.press(
          'Add service',
          'What do you do for people? You enter that only once.',
          'Ano ang serbisyo mo? Isang beses lang ito ilalagay.',
        ),
        laundry.type('Name', 'Type “Wash and fold”.', 'I-type ang “Laba at tupi”.'),
        laundry.type(
          'Price',
          'What does one kilo cost? Type “35”.',
          'Magkano ang isang kilo? I-type ang “35”.',
        ),
        laundry.press('Save service', 'Now back to the bag.', 'Balik na tayo sa labada.'),
        laundry.type(
          'Customer name',
          'Whose is it? Type “Aling Rosa”.',
          'Kanino ito? I-type ang “Aling Rosa”.',
        ),
        laundry.see(
          'field:Quantity',
          'Weigh it in front of her, and type how many kilos.',
          'Timbangin sa harap niya, at i-type kung ilang kilo.',
        ),
        laundry.use('button:Receive · {amount}', 'Receive', [
          'Put the tag on the bag, and she gets her receipt.',
          'Ikabit ang tag, at ibigay ang resibo.',
        ]),
      ],
    }),
    tradeModule({
      id: 'laundry-loyalty',
      label: ['Loyalty & Passes', 'Points at card ng suki'],
      route: '/korvel/loyalty',
      color: '#0E5AA7',
      lesson: 'laundry-customer-pass',
      title: ['Share a customer loyalty pass', 'Ipadala ang card ng suki'],
      steps: [
        passes.press('Aling Nena', 'Whose card?', 'Kaninong card?'),
        passes.see(
          'button:Share Card Image',
          'Send it by Messenger, and the card can’t be left at home. Send it only to her: its link shows her utang, too.',
          'Ipadala sa Messenger, at hindi na maiiwan sa bahay ang card. Sa kanya lang ipadala: kita rin doon ang utang niya.',
        ),
        passes.see(
          'button:Add points',
          'Scan it when she brings her laundry, and the points are hers.',
          'I-scan ito kapag nagdala siya ng labada, at kanya na ang points.',
        ),
      ],
    }),
  ],
};

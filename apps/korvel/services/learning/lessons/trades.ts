import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { stepsOn } from '@/apps/korvel/services/learning/lesson';
import type { LearnModule, LearnTutorial } from '@/apps/korvel/services/learning/tutorials';
import { inBoth } from '@/platform/values/inBoth';
import { till } from './sellOne';

type Both = readonly [english: string, filipino: string];

interface TradeModule extends Pick<LearnModule, 'id' | 'route' | 'color'> {
  label: Both;
  /** The page's own name, if it isn't that of the module. */
  page?: Both;
  lesson: string;
  title: Both;
  /** These say where to open it, then what to do there. */
  sentences: readonly Both[];
  steps?: LearnTutorial['steps'];
}

/** One page, one lesson. */
function tradeModule({
  label,
  page = label,
  lesson,
  title,
  sentences,
  steps,
  ...module
}: TradeModule): LearnModule {
  return {
    ...module,
    label: inBoth(...label),
    tutorials: [
      {
        id: lesson,
        title: inBoth(...title),
        duration: '~1 min',
        roles: ['owner', 'branch_sales_manager', 'cashier', 'customer_service', 'all'],
        slides: sentences.map((sentence, index) => ({
          title:
            index === 0
              ? inBoth(`Open ${page[0]}`, `Buksan ang ${page[1]}`)
              : inBoth(`${index + 1}. ${title[0]}`, `${index + 1}. ${title[1]}`),
          body: inBoth(...sentence),
          visual: index === 0 ? 'welcome-generic' : 'success',
        })),
        steps,
      },
    ],
  };
}

const menu = stepsOn('/korvel/menu');
const patients = stepsOn('/korvel/clinic');
const services = stepsOn('/korvel/clinic-services');
const gym = stepsOn('/korvel/operations');
const laundry = stepsOn('/korvel/operations');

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
      sentences: [
        [
          'Tap [Menu & Recipes] on Home. All that you make to order is there.',
          'Pindutin ang [Menu & Recipes] sa Home. Nandoon ang lahat ng tinitimpla mo.',
        ],
        [
          'Tap [Add menu item]. Give it a name and a price, and open [Recipe and stock].',
          'Pindutin ang [Add menu item]. Lagyan ng pangalan at presyo, at buksan ang [Recipe and stock].',
        ],
        [
          'Add what goes into one cup, and how much. Each cup that you sell then takes it off your stock.',
          'Idagdag ang laman ng isang baso, at kung gaano karami. Bawat bentang baso, bawas na ito sa stock.',
        ],
      ],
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
      sentences: [
        [
          'Open [Preparation Queue] on the tablet beside the machine. New orders come by themselves, with a sound.',
          'Buksan ang [Preparation Queue] sa tablet na katabi ng makina. Kusang papasok ang order, may tunog pa.',
        ],
        [
          'Tap [Start] when you begin, and [Mark ready] when it is on the counter. Nobody has to shout.',
          'Pindutin ang [Start] pagsimula, at [Mark ready] kapag nasa counter na. Walang kailangang sumigaw.',
        ],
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
      sentences: [
        [
          'Tap [Orders & Tables] on Home. You see who sits where, and who still has to pay.',
          'Pindutin ang [Orders & Tables] sa Home. Makikita kung sino ang nasa mesa, at sino ang hindi pa bayad.',
        ],
        [
          'Tap what they order, choose their table in the cart, and tap [Send to kitchen]. They can order more later.',
          'Pindutin ang order nila, piliin ang mesa sa cart, at pindutin ang [Send to kitchen]. Puwede pa silang magdagdag.',
        ],
        [
          'They ask for the bill? Open their table and take the money. Only then is it free again.',
          'Hinihingi na ang bill? Buksan ang mesa nila at kunin ang bayad. Saka lang ito mababakante.',
        ],
      ],
      steps: [
        till.press('New Order', 'New guests sit down.', 'May bagong guest na naupo.'),
        till.use(
          'pos:product',
          inBoth('Guests at Table 7', 'May guest sa Mesa 7'),
          ['They want one of these.', 'Gusto nila ng isa nito.'],
          ['Tap the picture', 'Pindutin ang larawan'],
        ),
        till.use('button:Cart ({count})', 'Cart', ['Look at what they ordered.', 'Tingnan ang order nila.']),
        till.use(
          'button:Order Details',
          inBoth('Which table?', 'Anong mesa?'),
          ['The kitchen has to know where it goes.', 'Dapat alam ng kusina kung saan ihahatid.'],
          ['Tap the line at the top', 'Pindutin ang linya sa itaas'],
        ),
        till.type('Table / Counter', 'Type “7”.', 'I-type ang “7”.'),
        till.press('Done', 'The table is set.', 'Nakalagay na ang mesa.'),
        till.press(
          'Send to kitchen',
          'The cook has it now. They pay later.',
          'Nasa kusinero na ito. Mamaya pa sila magbabayad.',
        ),
        till.use('button:Open bills ({count})', inBoth('Open bills', 'Bukas na bill'), [
          '“Bill, please!” Here it is.',
          '“Bill out po!” Nandito ito.',
        ]),
      ],
    }),
    tradeModule({
      id: 'resto-kitchen',
      label: ['Kitchen Queue', 'Pila sa kusina'],
      route: '/korvel/preparation',
      color: '#EA580C',
      lesson: 'resto-kitchen-queue',
      title: ['Use the kitchen queue', 'Gamitin ang pila sa kusina'],
      sentences: [
        [
          'Open [Kitchen Queue] on a tablet where the cook sees it. The order that waits longest comes first.',
          'Buksan ang [Kitchen Queue] sa tablet na kita ng kusinero. Una ang pinakamatagal nang naghihintay.',
        ],
        [
          'Tap [Start] when it is on the stove, and [Mark ready] when it can be served. The waiter sees it at once.',
          'Pindutin ang [Start] kapag nakasalang na, at [Mark ready] kapag puwede nang ihain. Makikita agad ng waiter.',
        ],
      ],
    }),
  ],
  hardware: [
    tradeModule({
      id: 'hardware-operations',
      label: ['Orders & Fulfillment', 'Mga order at paglabas'],
      page: ['Orders Management', 'Mga order'],
      route: '/korvel/pos?workspace=tables',
      color: '#475569',
      lesson: 'hardware-order',
      title: ['Create and fulfill an order', 'Gumawa at maglabas ng order'],
      sentences: [
        [
          'Tap [Orders Management] on Home. What is not paid yet is there, with the name of who ordered it.',
          'Pindutin ang [Orders Management] sa Home. Nandoon ang hindi pa bayad, may pangalan ng umorder.',
        ],
        [
          'Tap [New Order], put the goods into the cart, and tap [Park]. A contractor can add to it all week.',
          'Pindutin ang [New Order], ilagay ang mga item sa cart, at pindutin ang [Park]. Puwede pang magdagdag ang contractor buong linggo.',
        ],
        [
          'His truck is here? Open the order, take the money, and load only what stands on the paper.',
          'Nandito na ang truck niya? Buksan ang order, kunin ang bayad, at ikarga lang ang nasa papel.',
        ],
      ],
      steps: [
        till.press('New Order', 'A contractor calls.', 'Tumawag ang contractor.'),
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
      sentences: [
        [
          'Tap [Members & Entitlements] on Home. Who may train today is there.',
          'Pindutin ang [Members & Entitlements] sa Home. Nandoon kung sino ang puwedeng mag-gym ngayon.',
        ],
        [
          'Tap [Add membership or class pack], find the member, and choose what they paid for and until when.',
          'Pindutin ang [Add membership or class pack], hanapin ang member, at piliin ang binayaran niya at hanggang kailan.',
        ],
        [
          'When they come, tap [Check in]. A class pack counts down by itself, and you see whose has run out.',
          'Pagdating niya, pindutin ang [Check in]. Kusang nababawasan ang class pack, at makikita kung kanino ang ubos na.',
        ],
      ],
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
      sentences: [
        [
          'Tap [Patients] on Home. Each of them has one page, from the first visit on.',
          'Pindutin ang [Patients] sa Home. May sariling page ang bawat pasyente, mula sa unang bisita.',
        ],
        [
          'Tap [Add patient]. Type the name as it is on the ID, and ask for the phone number: there may be two of that name.',
          'Pindutin ang [Add patient]. I-type ang pangalan gaya ng nasa ID, at hingin ang number: baka may kapangalan.',
        ],
        [
          'Tap a patient to write a prescription or to see the last visit. Turn the screen away from those who wait.',
          'Pindutin ang pasyente para magsulat ng reseta o makita ang huling bisita. Huwag ipakita ang screen sa mga naghihintay.',
        ],
      ],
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
      sentences: [
        [
          'Tap [Appointments & Visits] on Home. Today’s patients are there, in the order of their time.',
          'Pindutin ang [Appointments & Visits] sa Home. Nandoon ang mga pasyente ngayon, ayon sa oras.',
        ],
        [
          'Tap [Appointment], choose the patient, the service and the doctor. Only hours that are free can be taken.',
          'Pindutin ang [Appointment], piliin ang pasyente, serbisyo, at doktor. Bakanteng oras lang ang makukuha.',
        ],
        [
          'They have come? Tap [Check in]. The doctor sees who is next, and nobody has to call out names.',
          'Dumating na siya? Pindutin ang [Check in]. Makikita ng doktor kung sino ang susunod, at walang kailangang magtawag.',
        ],
      ],
    }),
    tradeModule({
      id: 'clinic-services',
      label: ['Services & Providers', 'Serbisyo at provider'],
      route: '/korvel/clinic-services',
      color: '#155E75',
      lesson: 'clinic-service-provider',
      title: ['Set up services and providers', 'Ilagay ang mga serbisyo at doktor'],
      sentences: [
        [
          'Tap [Services & Providers] on Home. What you do for patients is there, with its price.',
          'Pindutin ang [Services & Providers] sa Home. Nandoon ang mga serbisyo mo, pati presyo.',
        ],
        [
          'Tap [Add service]. Give it the name that patients use: “Cleaning”, not a code.',
          'Pindutin ang [Add service]. Gamitin ang tawag ng mga pasyente: “Cleaning”, hindi code.',
        ],
        [
          'In the tab [Service Providers], tap [Add provider], and tick what that doctor does. Only that can be booked with them.',
          'Sa tab na [Service Providers], pindutin ang [Add provider], at i-check ang ginagawa ng doktor. Iyon lang ang maise-schedule sa kanya.',
        ],
      ],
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
      sentences: [
        [
          'Tap [Active Orders] on Home. Each bag that you have is there, with its number.',
          'Pindutin ang [Active Orders] sa Home. Nandoon ang bawat labada, may numero.',
        ],
        [
          'Tap [Receive a load]. Weigh it in front of the customer, and say when it will be ready.',
          'Pindutin ang [Receive a load]. Timbangin sa harap ng customer, at sabihin kung kailan matatapos.',
        ],
        [
          'Put the tag on the bag. Each time it goes from washer to dryer, move it on in the app as well: nothing gets mixed up.',
          'Ikabit ang tag sa labada. Tuwing lilipat ito mula washer papuntang dryer, ilipat din sa app: walang magkakapalit.',
        ],
      ],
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
        laundry.type('Quantity', 'Weigh it. Type “6”.', 'Timbangin. I-type ang “6”.'),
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
      sentences: [
        [
          'Open [Loyalty] in the menu, and tap the customer.',
          'Buksan ang [Loyalty] sa menu, at pindutin ang customer.',
        ],
        [
          'Tap [Share Card Image] and send it by Messenger. Now the card can’t be left at home.',
          'Pindutin ang [Share Card Image] at ipadala sa Messenger. Hindi na maiiwan sa bahay ang card.',
        ],
        [
          'Scan it when they bring their laundry, and the points are theirs. Send the link only to its owner: it shows their utang, too.',
          'I-scan ito kapag nagdala ng labada, at kanya na ang points. Sa may-ari lang ipadala ang link: kita rin doon ang utang niya.',
        ],
      ],
    }),
  ],
};

import { inBoth } from '@/platform/values/inBoth';

export interface ChecklistItem {
  /** The mark of an item is stored under its id, which therefore never changes. */
  id: string;
  title: string;
  description: string;
  /** Only some shops have it. */
  optional?: true;
  /** Says what happens to the money in the drawer. */
  warning?: string;
  route: string;
  /** The text of the button that leads there. */
  action: string;
}

export interface ChecklistPhase {
  id: string;
  title: string;
  helper: string;
  items: readonly ChecklistItem[];
}

/** Leads from a new branch to its first day. */
export const SETUP_CHECKLIST: readonly ChecklistPhase[] = [
  {
    id: 'shop',
    title: inBoth('Your shop', 'Ang tindahan mo'),
    helper: inBoth('What customers read on their receipts.', 'Ang mababasa ng customer sa resibo.'),
    items: [
      {
        id: 'store-profile',
        title: inBoth('Name and address', 'Pangalan at address'),
        description: inBoth(
          'Check how they are written. They stand at the top of each receipt.',
          'Tingnan kung tama ang sulat. Nasa itaas ito ng bawat resibo.',
        ),
        route: '/korvel/settings?tab=Business',
        action: inBoth('Open the store profile', 'Buksan ang profile'),
      },
      {
        id: 'payment-methods',
        title: inBoth('Ways to pay', 'Paraan ng pagbabayad'),
        description: inBoth(
          'Cash is on. Switch on GCash or Maya if you take them, with your number.',
          'Bukas na ang cash. Buksan ang GCash o Maya kung tumatanggap ka, at ilagay ang number mo.',
        ),
        route: '/korvel/cash?tab=payment-methods',
        action: inBoth('Open payments', 'Buksan ang payments'),
      },
      {
        id: 'receipt-printer',
        title: inBoth('Receipt printer', 'Printer ng resibo'),
        description: inBoth(
          'Connect it and print a test. Without one, receipts can be shared from the phone.',
          'Ikonekta at mag-test print. Kung wala, puwedeng i-share ang resibo mula sa phone.',
        ),
        optional: true,
        route: '/korvel/accessories',
        action: inBoth('Connect a printer', 'Magkonekta ng printer'),
      },
    ],
  },
  {
    id: 'goods',
    title: inBoth('What you sell', 'Ang tinda mo'),
    helper: inBoth('Ten things are enough for the first day.', 'Sapat na ang sampu para sa unang araw.'),
    items: [
      {
        id: 'first-products',
        title: inBoth('Products or services, with prices', 'Mga produkto o serbisyo, may presyo'),
        description: inBoth(
          'Begin with what sells most. The rest can wait.',
          'Unahin ang pinakamabenta. Makakahintay ang iba.',
        ),
        route: '/korvel/products',
        action: inBoth('Add products', 'Magdagdag ng produkto'),
      },
      {
        id: 'opening-stock',
        title: inBoth('How much is on the shelf', 'Ilan ang nasa estante'),
        description: inBoth(
          'Count once. From then on each sale takes off what was sold.',
          'Bilangin nang isang beses. Pagkatapos, bawas na ito sa bawat benta.',
        ),
        optional: true,
        route: '/korvel/inventory',
        action: inBoth('Open inventory', 'Buksan ang inventory'),
      },
    ],
  },
  {
    id: 'people',
    title: inBoth('Who works with you', 'Ang mga kasama mo'),
    helper: inBoth('Skip this if you are alone.', 'Laktawan kung mag-isa ka.'),
    items: [
      {
        id: 'invite-staff',
        title: inBoth('Your cashier', 'Ang cashier mo'),
        description: inBoth(
          'With a PIN of their own, each sale says who made it.',
          'Kung may sarili silang PIN, makikita kung sino ang nagbenta.',
        ),
        optional: true,
        route: '/korvel/payroll',
        action: inBoth('Add an employee', 'Magdagdag ng tauhan'),
      },
      {
        id: 'staff-rights',
        title: inBoth('What they may open', 'Ano ang puwede nilang buksan'),
        description: inBoth(
          'A cashier sells, and sees no profits. Change that if you want.',
          'Ang cashier ay nagbebenta, at hindi nakikita ang kita. Puwede mo itong palitan.',
        ),
        optional: true,
        route: '/korvel/roles',
        action: inBoth('Open roles', 'Buksan ang roles'),
      },
    ],
  },
  {
    id: 'sample-day',
    title: inBoth('A sample day', 'Isang araw na pagsubok'),
    helper: inBoth('From the first peso to closing.', 'Mula sa unang piso hanggang pagsara.'),
    items: [
      {
        id: 'opening-cash',
        title: inBoth('Put change in the drawer', 'Maglagay ng panukli sa kaha'),
        description: inBoth(
          'Count it and enter the sum, so that the drawer can be checked later.',
          'Bilangin at ilagay kung magkano, para ma-check ang kaha mamaya.',
        ),
        warning: inBoth(
          'Entering a new opening amount starts the drawer from that sum. Do it before selling, not in the middle of a day.',
          'Kapag naglagay ng bagong panimula, doon magsisimula ang bilang ng kaha. Gawin bago magbenta, hindi sa gitna ng araw.',
        ),
        route: '/korvel/cash',
        action: inBoth('Open the cashbox', 'Buksan ang kaha'),
      },
      {
        id: 'sample-sale',
        title: inBoth('Sell one thing', 'Magbenta ng isa'),
        description: inBoth(
          'Take the money, give the change, print the receipt. You can void it afterwards.',
          'Kunin ang bayad, ibigay ang sukli, i-print ang resibo. Puwede itong i-void pagkatapos.',
        ),
        route: '/korvel/pos',
        action: inBoth('Open the till', 'Buksan ang POS'),
      },
      {
        id: 'sample-remittance',
        title: inBoth('Close the drawer', 'Isara ang kaha'),
        description: inBoth(
          'Count the money and hand it over, as at the end of each day.',
          'Bilangin ang pera at i-remit, gaya ng gagawin araw-araw.',
        ),
        warning: inBoth(
          'After a remittance the drawer starts again from what you leave in it.',
          'Pagkatapos mag-remit, magsisimula ulit ang kaha sa iniwan mong laman.',
        ),
        route: '/korvel/cash?tab=remittance',
        action: inBoth('Remit the cash', 'Mag-remit'),
      },
    ],
  },
  {
    id: 'checks',
    title: inBoth('Look whether it all arrived', 'Tingnan kung pumasok lahat'),
    helper: inBoth('Your sample sale has to show in each.', 'Dapat makita ang sample na benta sa bawat isa.'),
    items: [
      {
        id: 'check-transactions',
        title: inBoth('The sale', 'Ang benta'),
        description: inBoth(
          'It stands in the list, with its receipt.',
          'Nasa listahan ito, kasama ang resibo.',
        ),
        route: '/korvel/transactions',
        action: inBoth('Open transactions', 'Buksan ang transactions'),
      },
      {
        id: 'check-cashbox',
        title: inBoth('The money', 'Ang pera'),
        description: inBoth('The drawer shows as much as you counted.', 'Tugma ang kaha sa binilang mo.'),
        route: '/korvel/cash',
        action: inBoth('Open the cashbox', 'Buksan ang kaha'),
      },
      {
        id: 'check-reports',
        title: inBoth('The report', 'Ang report'),
        description: inBoth('Today has one sale in it.', 'May isang benta ngayong araw.'),
        route: '/korvel/reports',
        action: inBoth('Open reports', 'Buksan ang reports'),
      },
      {
        id: 'check-notifications',
        title: inBoth('The notices', 'Ang mga paalala'),
        description: inBoth(
          'Bills that are due and goods that run out are told there.',
          'Doon sinasabi ang mga bayarin at ang paubos na paninda.',
        ),
        route: '/korvel/notifications',
        action: inBoth('Open notifications', 'Buksan ang notifications'),
      },
      {
        id: 'check-timeline',
        title: inBoth('Who did what', 'Sino ang gumawa'),
        description: inBoth(
          'The timeline names the cashier and the time.',
          'Nasa timeline ang pangalan ng cashier at ang oras.',
        ),
        route: '/korvel/timeline',
        action: inBoth('Open the timeline', 'Buksan ang timeline'),
      },
    ],
  },
];

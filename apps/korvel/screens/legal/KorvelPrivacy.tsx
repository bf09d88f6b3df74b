/*
 * Holds the privacy policy as data in English and Filipino and hands it, with its title, to
 * LegalPage, which does the drawing. Each section pairs a title with paragraphs, and each of these
 * carries both languages side by side; LegalPage picks one of the two by the reader's current
 * language. The list is built once, when the module loads, so the support address from legalText
 * is already part of the strings before the first render. The component keeps no state, and the
 * date under the title comes from legalText, not from here.
 */
import { LegalPage } from './LegalPage';
import { type LegalSection, SUPPORT_EMAIL } from './legalText';

/**
 * The order here is the order on the page. LegalPage takes the English title as the React key of a
 * section and the English paragraph as the key within it, even while Filipino is shown, so no two
 * sections may share an English title and no two paragraphs of a section the same English text.
 * Terms set in semi-bold need their markers in pairs: a paragraph that opens with “Business
 * records” between markers splits into an empty string, the term and the rest, and the middle
 * piece is the bold one. Within one paragraph the marked terms must differ, since they serve as
 * keys too.
 */
const sections: readonly LegalSection[] = [
  {
    title: { english: 'Who we are', filipino: 'Sino kami' },
    paragraphs: [
      {
        english:
          'Korvel Retail Edition (“Korvel”) is a point-of-sale, inventory and business-management app for retail businesses in the Philippines, with editions for other lines of business. It is published by Zandoro (“we”). This policy tells what the app collects, how it is used, what you can choose, and how the app uses data from Google.',
        filipino:
          'Ang Korvel Retail Edition (“Korvel”) ay app para sa pagbebenta, imbentaryo at pamamahala ng mga tindahan sa Pilipinas, na may mga edisyon para sa ibang uri ng negosyo. Inilalathala ito ng Zandoro (“kami”). Sinasabi ng patakarang ito kung ano ang kinokolekta ng app, paano ito ginagamit, ano ang mapagpipilian mo, at paano ginagamit ng app ang data mula sa Google.',
      },
      {
        english:
          'We follow the **Data Privacy Act of 2012** (Republic Act No. 10173) and the rules of the **National Privacy Commission**. For your own account we are the personal information controller. For the records that a business keeps in Korvel about its customers, suppliers and staff, that business is the controller, and we process them for it and on its instructions.',
        filipino:
          'Sinusunod namin ang **Data Privacy Act of 2012** (Republic Act No. 10173) at ang mga tuntunin ng **National Privacy Commission**. Sa sarili mong account, kami ang personal information controller. Sa mga record na itinatago ng isang negosyo sa Korvel tungkol sa mga customer, supplier at tauhan nito, ang negosyo ang controller, at pinoproseso namin ang mga ito para sa kanya at ayon sa utos niya.',
      },
    ],
  },
  {
    title: { english: 'Information we collect', filipino: 'Impormasyong kinokolekta namin' },
    paragraphs: [
      {
        english:
          '**Business records** that the owner and staff enter: products and stock, sales and receipts, customers, loyalty points and credit (“utang”), suppliers, employees, attendance and payroll, cash, bills and expenses, and the pictures added to them. Some of these are sensitive, such as payroll deductions or, in the clinic edition, patient records. The business enters only what it may lawfully keep.',
        filipino:
          '**Mga record ng negosyo** na inilalagay ng may-ari at mga tauhan: produkto at stock, benta at resibo, customer, loyalty points at utang, supplier, empleyado, attendance at sahod, cash, bills at gastos, at ang mga larawang idinagdag dito. Sensitibo ang ilan sa mga ito, gaya ng kaltas sa sahod o, sa edisyong pang-clinic, ang record ng pasyente. Ang maaari lang itago ayon sa batas ang dapat ilagay ng negosyo.',
      },
      {
        english:
          '**Account information**: your name, e-mail address, role, business and branch. The cloud keeps your password only in a form that cannot be read back. If you sign in with Google, we receive your name and e-mail address from Google.',
        filipino:
          '**Impormasyon ng account**: pangalan, email, role, negosyo at branch mo. Itinatago lang ng cloud ang password mo sa anyong hindi na mababasa. Kung Google ang gamit mo sa pag-login, natatanggap namin mula sa Google ang pangalan at email mo.',
      },
      {
        english:
          '**Device information**: a random number that the app gives to each installation, the sign-ins and changes made on it, and how syncing went. Your location is read only when you tap to detect it while setting up a business, and is saved as the address and position of that business. When you report an issue, the report holds the error, the screen, your role, business and branch, and your e-mail address.',
        filipino:
          '**Impormasyon ng device**: isang random na numero na ibinibigay ng app sa bawat installation, ang mga pag-login at pagbabagong ginawa rito, at kung kumusta ang pag-sync. Binabasa lang ang lokasyon mo kapag pinindot mo ang pag-detect habang nagse-set up ng negosyo, at sine-save ito bilang address at posisyon ng negosyong iyon. Kapag nag-report ka ng problema, laman ng report ang error, ang screen, ang role, negosyo at branch mo, at ang email mo.',
      },
      {
        english:
          'We use this information to run the app for your business, keep its devices in step, protect accounts, answer your requests and meet legal duties. We collect nothing from your customers’ own phones or computers, and **we do not sell data**.',
        filipino:
          'Ginagamit namin ang impormasyong ito para patakbuhin ang app para sa negosyo mo, pagtugmain ang mga device nito, protektahan ang mga account, sagutin ang mga hiling mo at tuparin ang hinihingi ng batas. Wala kaming kinokolekta mula sa sariling phone o computer ng mga customer mo, at **hindi kami nagbebenta ng data**.',
      },
    ],
  },
  {
    title: { english: 'Google Drive backup', filipino: 'Backup sa Google Drive' },
    paragraphs: [
      {
        english:
          'Backing up to Google Drive is optional. Of your Drive, the app asks only for the permission **drive.file**, which limits it to files that it creates itself. It cannot see anything else there.',
        filipino:
          'Opsyonal ang pag-backup sa Google Drive. Sa Drive mo, ang pahintulot na **drive.file** lang ang hinihingi ng app, kaya mga file lang na ito mismo ang gumawa ang maaabot nito. Wala itong ibang makikita roon.',
      },
      {
        english:
          'A backup is a structured export of your business data, saved as one backup file in the Drive account that you connect. Backups run by themselves while the device is online, and whenever you choose to back up now. You can disconnect Drive in Settings → Backup & Restore: no further backups are made, and the files already saved stay in your Drive until you delete them.',
        filipino:
          'Ang backup ay maayos na kopya ng data ng negosyo mo, naka-save bilang isang backup file sa Drive account na ikinonekta mo. Kusa itong tumatakbo habang online ang device, at tuwing pipiliin mong mag-backup ngayon. Puwede mong idiskonekta ang Drive sa Settings → Backup & Restore: wala nang susunod na backup, at mananatili sa Drive mo ang mga naka-save na file hanggang burahin mo.',
      },
      {
        english:
          'We do not share Google user data and do not use it for advertising. Korvel’s use of information received from Google APIs follows the **Google API Services User Data Policy**, including its Limited Use requirements.',
        filipino:
          'Hindi namin ibinabahagi ang Google user data at hindi namin ito ginagamit sa advertising. Sumusunod ang Korvel sa **Google API Services User Data Policy**, kasama ang mga Limited Use requirement nito, sa paggamit ng impormasyong mula sa mga Google API.',
      },
    ],
  },
  {
    title: {
      english: 'How we store and protect data',
      filipino: 'Paano namin itinatago at pinoprotektahan ang data',
    },
    paragraphs: [
      {
        english:
          'Korvel works offline first: records are kept on the device and synced when it is online. A business that has no cloud account keeps its records on its device alone. Whoever can unlock the device may reach them, so lock it, and sign out on a shared computer. Removing the app or clearing the browser’s data also removes records that were not synced or backed up.',
        filipino:
          'Offline muna ang Korvel: nasa device ang mga record at nagsi-sync kapag online. Kung walang cloud account ang negosyo, nasa device lang nito ang mga record. Maaaring maabot ang mga ito ng sinumang makakapag-unlock ng device, kaya i-lock ito, at mag-log out sa computer na ginagamit ng iba. Kapag tinanggal ang app o binura ang data ng browser, mawawala rin ang mga record na hindi pa na-sync o na-backup.',
      },
      {
        english:
          'Synced data is stored in a hosted cloud database (Supabase, on PostgreSQL) and travels over encrypted connections. In the app, only the business’s own account and its staff can reach it, each within the role assigned to them. The servers may stand outside the Philippines; we remain responsible for the data there.',
        filipino:
          'Ang na-sync na data ay nasa hosted na cloud database (Supabase, sa PostgreSQL) at dumadaan sa naka-encrypt na koneksyon. Sa app, ang account lang ng negosyo at ang mga tauhan nito ang makakaabot dito, ayon sa role na ibinigay sa bawat isa. Maaaring nasa labas ng Pilipinas ang mga server; kami pa rin ang mananagot sa data roon.',
      },
      {
        english:
          'If a breach is likely to put people at real risk of serious harm, we notify the National Privacy Commission and those affected within 72 hours of learning of it, as the law requires. Where the business is the controller, we tell the business at once so that it can do so.',
        filipino:
          'Kung may breach na malamang na magdulot ng malubhang pinsala sa mga tao, ipapaalam namin ito sa National Privacy Commission at sa mga apektado sa loob ng 72 oras mula nang malaman namin, ayon sa batas. Kung ang negosyo ang controller, sasabihan namin agad ang negosyo para magawa niya ito.',
      },
    ],
  },
  {
    title: { english: 'Data retention and deletion', filipino: 'Gaano katagal itinatago, at pagbura' },
    paragraphs: [
      {
        english: `We keep data while the account is active. To have your business’s data or the history of a Drive connection deleted, write to ${SUPPORT_EMAIL} from the owner’s e-mail address; we may ask for proof that the request comes from the owner. Export first what you need: tax and labor laws may require the business to keep its sales and payroll records for years. We keep only what the law obliges us to keep.`,
        filipino: `Itinatago namin ang data habang active ang account. Para ipabura ang data ng negosyo mo o ang history ng koneksyon sa Drive, sumulat sa ${SUPPORT_EMAIL} gamit ang email ng may-ari; maaari kaming humingi ng patunay na sa may-ari galing ang hiling. I-export muna ang kailangan mo: maaaring iutos ng batas sa buwis at paggawa na itago ng negosyo ang record ng benta at sahod nang ilang taon. Ang iniuutos lang ng batas na itago namin ang ititira namin.`,
      },
    ],
  },
  {
    title: { english: 'Your rights', filipino: 'Ang mga karapatan mo' },
    paragraphs: [
      {
        english:
          'Under the Data Privacy Act you have the right to be informed, to see your personal data and get a copy of it, to have it corrected, to object to its use or withdraw your consent, to have it blocked or erased, and to be paid for damage that its misuse has caused you.',
        filipino:
          'Ayon sa Data Privacy Act, may karapatan kang masabihan, makita ang personal data mo at makakuha ng kopya nito, ipatama ito, tumutol sa paggamit nito o bawiin ang pahintulot mo, ipahinto o ipabura ito, at mabayaran sa pinsalang dulot ng maling paggamit nito.',
      },
      {
        english: `For your own account, write to our data protection officer at ${SUPPORT_EMAIL}. If you are a customer or an employee of a business that uses Korvel, ask that business first; we help it to answer you. You may also complain to the National Privacy Commission (privacy.gov.ph).`,
        filipino: `Para sa sarili mong account, sumulat sa aming data protection officer sa ${SUPPORT_EMAIL}. Kung customer o empleyado ka ng negosyong gumagamit ng Korvel, sa negosyong iyon muna magtanong; tutulungan namin itong sumagot sa iyo. Puwede ka ring magreklamo sa National Privacy Commission (privacy.gov.ph).`,
      },
    ],
  },
  {
    title: { english: 'Other services we use', filipino: 'Ibang serbisyong ginagamit namin' },
    paragraphs: [
      {
        english:
          'The host of the cloud database stores and processes synced data for us. Google receives data only where you connect a Google account: to sign you in, to keep your optional Drive backups and, if you turn them on, to send your weekly report from your own Gmail or to put clinic appointments in your own Google Calendar.',
        filipino:
          'Ang host ng cloud database ang nagtatago at nagpoproseso ng na-sync na data para sa amin. Tumatanggap lang ang Google ng data kung magkokonekta ka ng Google account: para i-login ka, itago ang opsyonal mong backup sa Drive at, kung bubuksan mo, ipadala ang lingguhang report mula sa sarili mong Gmail o ilagay ang mga appointment ng clinic sa sarili mong Google Calendar.',
      },
      {
        english:
          'To turn a detected position into an address, the phone asks its own location service. The Android app also asks our download server for updates. We use no advertising and no data-broker services.',
        filipino:
          'Para gawing address ang na-detect na posisyon, nagtatanong ang phone sa sarili nitong location service. Nagtatanong din ang Android app sa download server namin kung may update. Wala kaming ginagamit na advertising o data broker.',
      },
    ],
  },
  {
    title: { english: 'Children’s privacy', filipino: 'Privacy ng mga bata' },
    paragraphs: [
      {
        english:
          'Korvel is a tool for business owners and their staff. It is not directed at children, and we do not knowingly let a child open an account.',
        filipino:
          'Para sa mga may-ari ng negosyo at mga tauhan nila ang Korvel. Hindi ito para sa mga bata, at hindi namin sadyang pinapayagang magbukas ng account ang isang bata.',
      },
    ],
  },
  {
    title: { english: 'Changes to this policy', filipino: 'Mga pagbabago sa patakarang ito' },
    paragraphs: [
      {
        english: 'When this policy changes, this page shows the new text with a new “last updated” date.',
        filipino:
          'Kapag nagbago ang patakarang ito, makikita sa pahinang ito ang bagong teksto na may bagong petsa ng huling pagbabago. Kung may pagkakaiba, ang bersyong Ingles ang masusunod.',
      },
    ],
  },
  {
    title: { english: 'Contact us', filipino: 'Makipag-ugnayan sa amin' },
    paragraphs: [
      {
        english: `Questions about this policy: ${SUPPORT_EMAIL}`,
        filipino: `Mga tanong tungkol sa patakarang ito: ${SUPPORT_EMAIL}`,
      },
    ],
  },
];

/**
 * The policy describes how other parts of the app behave: the drive.file permission, the path
 * Settings → Backup & Restore, a location read on a tap, the weekly report through Gmail. When one
 * of these changes, the text has to change with it, in both languages, and LAST_UPDATED too,
 * because the policy promises a new date with each new text. The two languages don't match
 * sentence for sentence: the Filipino paragraph on changes ends by saying that the English version
 * prevails, which the English one leaves out.
 */
export function KorvelPrivacy() {
  // The title is a LegalText, so the compiler rejects it if either language is left out. The terms
  // of service refer to this document by the same names, “Privacy Policy” and “Patakaran sa
  // Privacy”, so a new title here needs the same change there. The paragraphs that hold the
  // support address are written in backticks; in single quotes the placeholder would be printed as
  // it stands. The other texts use curly apostrophes, which do not end a single-quoted string.
  return (
    <LegalPage title={{ english: 'Privacy Policy', filipino: 'Patakaran sa Privacy' }} sections={sections} />
  );
}

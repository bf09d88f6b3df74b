/*
 * Holds the terms of service in English and Filipino and shows them through LegalPage, the same
 * page that draws the privacy policy. The text is constant data made at module load, and the
 * component passes that one array along on each render. Some passages depend on what surrounds
 * them: the section on data sends the reader to the Privacy Policy by name, and the section on
 * changes speaks of “the date above”, which LegalPage prints between the title and the first
 * section.
 */
import { LegalPage } from './LegalPage';
import { type LegalSection, SUPPORT_EMAIL } from './legalText';

/**
 * No paragraph here marks a term for semi-bold, so splitting one gives a single piece and it is
 * drawn as plain text. To stress a word, put double asterisks on both sides of it, in each
 * language separately, since each string is split on its own. English titles have to stay
 * distinct, as they are the keys of the sections; “Contact us” also appears in the privacy policy,
 * which does no harm because the two lists are never drawn on one page. The support address occurs
 * in the last section alone, in both languages.
 */
const sections: readonly LegalSection[] = [
  {
    title: { english: 'Acceptance of terms', filipino: 'Pagtanggap sa mga tuntunin' },
    paragraphs: [
      {
        english:
          'These terms are an agreement between you and Zandoro (“we”), the publisher of Korvel. By using the app you accept them. If you use it for a business, you confirm that you are of legal age and may accept them for that business. If you do not agree, do not use the app.',
        filipino:
          'Kasunduan mo ang mga tuntuning ito sa Zandoro (“kami”), ang naglalathala ng Korvel. Sa paggamit ng app, tinatanggap mo ang mga ito. Kung para sa negosyo mo ito ginagamit, pinatutunayan mong nasa hustong gulang ka at puwede mong tanggapin ang mga ito para sa negosyo. Kung hindi ka sang-ayon, huwag gamitin ang app.',
      },
    ],
  },
  {
    title: { english: 'The service', filipino: 'Ang serbisyo' },
    paragraphs: [
      {
        english:
          'Korvel gives retail businesses tools for selling, inventory, transactions, customers, employees and reports. It works offline and online, with optional backup to Google Drive.',
        filipino:
          'Nagbibigay ang Korvel sa mga tindahan ng gamit para sa pagbebenta, imbentaryo, transaksyon, customer, empleyado at report. Gumagana ito offline at online, at may opsyonal na backup sa Google Drive.',
      },
      {
        english:
          'Taxes, payroll deductions and reports are computed from what you enter; check them before you rely on them or file them. Registering your point of sale with the Bureau of Internal Revenue and issuing valid invoices remain your responsibility. A receipt from Korvel is not by itself a registered invoice.',
        filipino:
          'Kinukuwenta ang buwis, kaltas sa sahod at mga report mula sa inilagay mo; suriin muna bago gamitin o i-file. Responsibilidad mo pa rin ang pagrehistro ng point of sale mo sa Bureau of Internal Revenue at ang pagbibigay ng tamang invoice. Ang resibo mula sa Korvel ay hindi agad rehistradong invoice.',
      },
    ],
  },
  {
    title: { english: 'Your data', filipino: 'Ang data mo' },
    paragraphs: [
      {
        english:
          'The business owns the data that it enters. We process it on the business’s behalf to provide the service, the optional Drive backups included, as the Privacy Policy describes.',
        filipino:
          'Pag-aari ng negosyo ang data na inilalagay nito. Pinoproseso namin ito para sa negosyo upang maibigay ang serbisyo, kasama ang opsyonal na backup sa Drive, gaya ng nakasaad sa Patakaran sa Privacy.',
      },
      {
        english:
          'You answer for having the right to keep the personal data of your customers and staff, and for telling them what you keep. Keep your passwords and PINs to yourself, give each person their own role, and make backups of what you cannot afford to lose.',
        filipino:
          'Ikaw ang mananagot na may karapatan kang itago ang personal data ng mga customer at tauhan mo, at na alam nila kung ano ang itinatago mo. Huwag ipaalam ang mga password at PIN mo, bigyan ang bawat tao ng sarili niyang role, at mag-backup ng hindi mo puwedeng mawala.',
      },
    ],
  },
  {
    title: { english: 'Acceptable use', filipino: 'Tamang paggamit' },
    paragraphs: [
      {
        english:
          'Do not use Korvel for anything unlawful. Do not try to disrupt or reverse-engineer the service, to get around its security controls, or to reach the data of another business.',
        filipino:
          'Huwag gamitin ang Korvel sa anumang labag sa batas. Huwag subukang guluhin o i-reverse-engineer ang serbisyo, lusutan ang seguridad nito, o abutin ang data ng ibang negosyo.',
      },
    ],
  },
  {
    title: { english: 'Availability', filipino: 'Kung kailan magagamit' },
    paragraphs: [
      {
        english:
          'The app keeps working offline and syncs when the connection returns. We do not guarantee that cloud sync, backups and other online features are never interrupted.',
        filipino:
          'Gumagana pa rin ang app kahit offline at nagsi-sync kapag bumalik ang koneksyon. Hindi namin ginagarantiya na hindi kailanman mapuputol ang cloud sync, backup at ibang online na feature.',
      },
    ],
  },
  {
    title: { english: 'Limitation of liability', filipino: 'Hangganan ng pananagutan' },
    paragraphs: [
      {
        english:
          'The app is provided as is. As far as the law permits, we are not liable for indirect, incidental or consequential damages, such as lost sales or lost data.',
        filipino:
          'Ibinibigay ang app sa kasalukuyan nitong anyo. Hanggang sa pinapayagan ng batas, hindi kami mananagot sa mga pinsalang hindi tuwiran, nagkataon o bunga lamang, gaya ng nawalang benta o data.',
      },
      {
        english:
          'Nothing here limits liability for fraud, bad faith or gross negligence, or takes away a right that Philippine law gives you and does not let you waive.',
        filipino:
          'Walang nakasaad dito na naglilimita sa pananagutan sa panloloko, masamang hangarin o malubhang kapabayaan, o nag-aalis ng karapatang ibinibigay sa iyo ng batas ng Pilipinas na hindi puwedeng isuko.',
      },
    ],
  },
  {
    title: { english: 'Termination', filipino: 'Pagtatapos' },
    paragraphs: [
      {
        english:
          'You may stop using the app at any time; export what you need first. We may suspend or end access for a violation of these terms. Unless the law or the safety of others forbids it, we tell you beforehand and let you export your data.',
        filipino:
          'Puwede mong ihinto ang paggamit ng app anumang oras; i-export muna ang kailangan mo. Puwede naming suspindihin o tapusin ang access kapag nilabag ang mga tuntuning ito. Maliban kung bawal ito sa batas o delikado sa iba, sasabihan ka muna namin at hahayaang i-export ang data mo.',
      },
    ],
  },
  {
    title: { english: 'Changes to these terms', filipino: 'Mga pagbabago sa mga tuntuning ito' },
    paragraphs: [
      {
        english:
          'These terms may change as the app changes. The date above tells when they last did. Continuing to use the app after a change means that you accept it.',
        filipino:
          'Maaaring magbago ang mga tuntuning ito habang nagbabago ang app. Nasa itaas ang petsa ng huling pagbabago. Ang patuloy na paggamit ng app pagkatapos ng pagbabago ay pagtanggap dito. Kung may pagkakaiba, ang bersyong Ingles ang masusunod.',
      },
    ],
  },
  {
    title: { english: 'Governing law', filipino: 'Batas na sinusunod' },
    paragraphs: [
      {
        english:
          'The laws of the Republic of the Philippines govern these terms, and its courts decide disputes that we cannot settle with each other.',
        filipino:
          'Mga batas ng Republika ng Pilipinas ang sinusunod ng mga tuntuning ito, at mga hukuman nito ang magpapasya sa mga alitang hindi natin maayos sa isa’t isa.',
      },
    ],
  },
  {
    title: { english: 'Contact us', filipino: 'Makipag-ugnayan sa amin' },
    paragraphs: [
      {
        english: `Questions about these terms: ${SUPPORT_EMAIL}`,
        filipino: `Mga tanong tungkol sa mga tuntuning ito: ${SUPPORT_EMAIL}`,
      },
    ],
  },
];

/**
 * The date shown with these terms is LAST_UPDATED, which the privacy policy shares. Changing it
 * for an edit to the terms therefore moves the date of the policy as well. The wording makes that
 * date matter: it tells the reader when the terms last changed, and that using the app after a
 * change means accepting it. As in the policy, only the Filipino paragraph on changes says that
 * the English version prevails, so an edit to the English text calls for a matching one in
 * Filipino.
 */
export function KorvelTerms() {
  // Both languages are passed down whole, and the choice is left to LegalPage, which reads the
  // current language through a hook. This component needs no hook of its own for the page to
  // follow a switch of language.
  return (
    <LegalPage
      title={{ english: 'Terms of Service', filipino: 'Mga Tuntunin ng Serbisyo' }}
      sections={sections}
    />
  );
}

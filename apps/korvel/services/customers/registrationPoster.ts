import { escapeDocumentText } from '@/apps/korvel/services/printing/documents/documentFields';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import { qrSvg } from '@/apps/korvel/services/printing/documents/qrSvg';
import { sayOnPaper as say } from '@/platform/values/sayOnPaper';

export interface PosterContent {
  businessName: string;
  url: string;
  /** The cards that customers can join: "Points card". */
  cards: readonly string[];
  /** The colours of the shop's trade. */
  from: string;
  to: string;
}

/** One sheet for the counter: read from two metres, scanned from one. */
export const registrationPosterHtml = ({ businessName, url, cards, from, to }: PosterContent): string =>
  printedPage({
    title: businessName,
    margin: '12mm',
    style: `
body { line-height: normal; color: #17241F; text-align: center }
.sheet { height: 270mm; display: flex; flex-direction: column; border-radius: 10mm; overflow: hidden; border: 0.4mm solid ${to} }
.band { padding: 12mm 10mm; color: #fff; background: linear-gradient(135deg, ${from}, ${to}) }
.band small { font-size: 15pt; letter-spacing: 0.18em; font-weight: 700 }
.band h1 { margin: 3mm 0 0; font-size: 40pt; line-height: 1.1; overflow-wrap: anywhere;
  display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow: hidden }
main { flex: 1; display: flex; flex-direction: column; align-items: center; justify-content: space-evenly; padding: 6mm 12mm }
h2 { margin: 0; font-size: 36pt; letter-spacing: 0.03em }
p { margin: 0; font-size: 17pt }
.code { padding: 7mm; border-radius: 6mm; border: 1mm solid ${to} }
.code svg { display: block; width: 92mm; height: 92mm }
.cards span { display: inline-block; margin: 1mm; padding: 2.5mm 6mm; border-radius: 99mm; font-size: 14pt; font-weight: 700; color: ${to}; border: 0.5mm solid ${to} }
.link { font-size: 9pt; overflow-wrap: anywhere; color: #5D756B }
`,
    body: `<div class="sheet"><div class="band"><small>${say('CUSTOMER REWARDS')}</small>
<h1>${escapeDocumentText(businessName)}</h1></div><main><div><h2>${say('SCAN TO JOIN')}</h2>
<p>${say('Register for the rewards cards you want')}</p></div><div class="code">${qrSvg(url, '#17241F')}</div>
<div class="cards">${cards.map((card) => `<span>${escapeDocumentText(card)}</span>`).join('')}</div>
<p class="link">${escapeDocumentText(url)}<br>Powered by Zandoro</p></main></div>`,
  });

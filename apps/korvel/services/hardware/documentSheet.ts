import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import { initialsOf } from '@/platform/values/peopleNames';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { type DocumentTheme, dastroDocumentIconHtml, documentBusinessNameHtml } from './documentTheme';

const say = (english: string) => text(sayOnPaper(english));

/** Letters and lines never take an owner's colour, so that they survive a copier. */
const styleOf = ({ primaryColor, softColor, textColor }: DocumentTheme) => `
body { line-height: 1.35; color: #10265A }
td, th { padding: 0; text-align: left; vertical-align: top }
.order > tfoot td { vertical-align: bottom }
.head { display: grid; grid-template-columns: 1fr 222px; gap: 8px }
.brand { display: flex; align-items: center; gap: 12px; min-width: 0; padding: 8px 14px; border: 1px solid #8A8468; background: linear-gradient(105deg, ${primaryColor}, ${softColor}); color: #111; overflow: hidden }
.brand div { flex: 1; min-width: 0; font-size: 10px }
.brand-icon { flex: none; width: 46px; height: 46px; object-fit: contain }
.letter { border: 2px solid; border-radius: 8px; font: bold 25px/42px Arial, sans-serif; text-align: center }
.tagline { font-size: 10px }
.box { min-width: 0; border: 1px solid #8A8468; overflow-wrap: anywhere }
.box h2 { margin: 0; padding: 4px 8px; font-size: 10px; background: ${softColor}; border-bottom: 1px solid #8A8468; color: #111 }
.box > div { padding: 6px 8px }
.number, .tinted { background: ${softColor} }
.number h1 { margin: 0; padding: 4px; font-size: 16px; font-weight: 900; letter-spacing: .5px; text-align: center; background: ${primaryColor}; color: ${textColor} }
.number dl { display: grid; grid-template-columns: auto 1fr; gap: 2px 8px; margin: 0; padding: 6px 9px; color: #111 }
.number dd { margin: 0; font-weight: bold }
.contacts { display: flex; gap: 8px; margin: 8px 0 }
.contacts .box { flex: 1; min-height: 63px }
.contacts strong { display: block; font-size: 12px; text-wrap: balance }
.lines { table-layout: fixed; font-size: 10.5px }
.lines th { padding: 6px 4px; border: 1px solid #8A8468; font-size: 9.5px; background: ${primaryColor}; color: ${textColor} }
.lines td { padding: 4px; border: 1px solid #8A8468; vertical-align: middle; overflow-wrap: anywhere }
.lines .center { text-align: center }
.lines .right { text-align: right; font-variant-numeric: tabular-nums; overflow-wrap: normal }
.foot { margin-top: 14px; padding-top: 6px; border-top: 2px solid #8A8468; text-align: center; font-weight: 800 }
.foot small { display: block; font-size: 9.5px; font-weight: normal }
@media print { body > .order { height: 281mm } }
`;

const TAGLINE = 'Build More. Sell More.';

/** The head of the paper for a shop of another trade: in place of this house's mark and slogan. */
export interface Letterhead {
  logoUrl?: string;
}

export interface HardwarePaper {
  /** The title in capitals, as it stands at the top. */
  title: string;
  /** The paper's number, on each page. */
  number: string;
  businessName: string;
  letterhead?: Letterhead;
  /** HTML, like all that follows. */
  place: string;
  facts: ReadonlyArray<readonly [label: string, value: string]>;
  content: string;
}

/** A shop that has no logo is known by its first letter. */
const logoHtml = ({ logoUrl }: Letterhead, businessName: string): string =>
  logoUrl
    ? `<img class="brand-icon" alt="" src="${text(logoUrl)}">`
    : `<span class="brand-icon letter" aria-hidden="true">${text(initialsOf(businessName).slice(0, 1))}</span>`;

/** The whole paper is one cell of a table, whose foot is then that of each page. */
export function hardwarePaperHtml(paper: HardwarePaper): string {
  const { title, number, businessName, letterhead, place, facts, content } = paper;
  const rows = facts.map(([label, value]) => `<dt>${say(label)}</dt><dd>${value}</dd>`);
  const mark = letterhead ? logoHtml(letterhead, businessName) : dastroDocumentIconHtml();
  const tagline = letterhead ? '' : `<span class="tagline">${TAGLINE}</span><br>`;
  return `<table class="order"><tbody><tr><td>
<header class="head"><div class="brand">${mark}<div>${documentBusinessNameHtml(businessName)}${tagline}${place}</div></div>
<section class="box number"><h1>${say(title)}</h1><dl>${rows.join('')}</dl></section></header>
${content}
</td></tr></tbody><tfoot><tr><td><footer class="foot">${say('Thank you for your continued support!')}<br>${text(businessName)}<small>${letterhead ? '' : `${TAGLINE} · `}${text(number)}</small></footer></td></tr></tfoot></table>`;
}

interface HardwarePage {
  title: string;
  theme: DocumentTheme;
  /** Styles for this kind of paper alone. */
  style: string;
  /** Attributes of the page's body: see `documentIdentity`. */
  attributes?: string;
  body: string;
}

export const hardwarePageHtml = ({ theme, style, ...page }: HardwarePage): string =>
  printedPage({ ...page, margin: '7mm', style: styleOf(theme) + style });

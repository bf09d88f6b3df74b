import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { escapeDocumentText } from './documentFields';
import { printedPage } from './printedPage';

export interface PaperPage {
  /** The name of the paper. */
  title: string;
  date: string;
  from: Partial<BusinessProfile>;
  /** HTML. */
  content: string;
  /** Attributes of the page's body: see `documentIdentity`. */
  attributes?: string;
  /** At the foot of each page. */
  note?: string;
  /** For a branch that has given its papers a look of their own. */
  look?: PaperLook;
  size?: string;
}

export interface PaperLook {
  /** "#" and six digits; dark, since lines and titles are drawn in it. */
  color: string;
  number: string;
  /** Under the business's name, in place of what its profile says. */
  lines: readonly string[];
  /** HTML, and on which side of the name it stands. */
  logo?: { html: string; side: 'left' | 'right' };
  style?: string;
}

/** Everything that has to be read survives a copier: no letter under 7 points, no pale line, colour only as an extra. */
const STYLE = `
td, th { padding: 0; text-align: left; vertical-align: top }
header, .top { display: flex; justify-content: space-between; gap: 24px }
header { padding-bottom: 10px; border-bottom: 3px solid #164B3F }
header div, .top div { min-width: 0 }
h1, h2 { margin: 0; color: #164B3F; text-wrap: balance; line-height: 1.2 }
h1 { font-size: 19px; overflow-wrap: anywhere }
h2 { font-size: 20px; letter-spacing: 1px; text-transform: uppercase }
header > div + div { flex: none; max-width: 50%; text-align: right }
.brand { display: flex; gap: 12px }
.number { display: block; font-size: 14px; line-height: 1.3 }
.caption { display: block; font-size: 9.5px; font-weight: bold; letter-spacing: .5px; text-transform: uppercase }
.top { margin: 14px 0 12px }
.whom { display: block; font-size: 16px; line-height: 1.25; text-wrap: balance; overflow-wrap: anywhere }
.sum { flex: none; align-self: start; min-width: 250px; padding: 8px 14px; border: 2px solid #164B3F; text-align: right }
.sum strong { display: block; font-size: 27px; line-height: 1.2 }
.steps { display: flex; flex-wrap: wrap; margin: 0 0 12px; border: solid #555; border-width: 1px 0 0 1px; font-size: 10px; break-inside: avoid }
.steps div { flex: 1 0 80px; padding: 5px 7px; border: solid #555; border-width: 0 1px 1px 0; white-space: nowrap }
.steps strong { display: block; font-size: 12px }
.lines th { padding: 5px 6px; font-size: 9.5px; border-bottom: 1px solid #111 }
.lines td { padding: 5px 6px; border-bottom: 1px solid #7C8682; white-space: nowrap }
.lines .name { width: 100%; white-space: normal; overflow-wrap: anywhere }
.lines .total td { font-weight: bold; border-bottom: 2px solid #111 }
.signatures { break-inside: avoid }
.lines .center { text-align: center }
.lines .right { text-align: right; font-variant-numeric: tabular-nums }
.status { display: inline-block; padding: 0 5px; border: 1px solid #222; border-radius: 3px; font-size: 9.5px; font-weight: bold; white-space: nowrap }
.late { color: #fff; background: #111 }
.signatures { display: flex; gap: 28px; margin-top: 14px; padding-top: 30px }
.signatures div { flex: 1; min-width: 160px; padding-top: 3px; border-top: 1px solid #111; text-align: center }
.foot { display: flex; justify-content: space-between; gap: 24px; margin-top: 12px; padding-top: 5px; border-top: 1px solid #7C8682; font-size: 9.5px; color: #222 }
`;

const headOf = (name: string, lines: readonly string[], logo: PaperLook['logo']) => {
  const words = `<div><h1>${name}</h1>${lines.join('<br>')}</div>`;
  if (!logo) return words;
  const parts = logo.side === 'left' ? [logo.html, words] : [words, logo.html];
  return `<div class="brand">${parts.join('')}</div>`;
};

/** A document on A4. Its foot stands on each of its pages: the whole document is one cell of a table. */
export function paperPage({
  title,
  date,
  from,
  content,
  attributes = '',
  note = '',
  look,
  size,
}: PaperPage): string {
  const text = escapeDocumentText;
  const { branchName, address, phone, email, tin } = from;
  const details = look?.lines ?? [
    branchName,
    address,
    [phone, email].filter(Boolean).join(' · '),
    tin && `TIN: ${tin}`,
  ];
  const style = (look ? STYLE.replaceAll('#164B3F', look.color) : STYLE) + (look?.style ?? '');
  const number = look ? `<strong class="number">${text(look.number)}</strong>` : '';
  const lines = details.flatMap((line) => (line?.trim() ? [text(line.trim())] : []));
  const body = `<table><tbody><tr><td>
<header>${headOf(text(from.businessName?.trim() || 'Korvel'), lines, look?.logo)}
<div><h2>${text(title)}</h2>${number}${text(date)}</div></header>
${content}
</td></tr></tbody><tfoot><tr><td><div class="foot"><span>${text(note)}</span><span>${text(`${look?.number ?? title} · ${date}`)}</span></div></td></tr></tfoot></table>`;
  return printedPage({ title, size, style, attributes, body });
}

/** How a sum came about, so that it can be checked with a calculator. */
export const stepsHtml = (steps: ReadonlyArray<readonly [label: string, amount: string]>): string =>
  `<section class="steps">${steps
    .map(
      ([label, amount]) =>
        `<div>${escapeDocumentText(sayOnPaper(label))}<strong data-value>${escapeDocumentText(amount)}</strong></div>`,
    )
    .join('')}</section>`;

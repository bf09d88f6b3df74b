import { renderSVG } from 'uqr';
import type { PaperWidth } from '@/apps/korvel/offline/printing/receiptTemplate';
import { escapeDocumentText as escapeHtml } from '@/apps/korvel/services/printing/documents/documentFields';
import { type LetterStyle, type ThermalPart, thermalParts } from './escPos';
import { columnsOf } from './thermalText';

/** A printer's head has 8 dots to the millimetre, and a letter is 12 dots wide. */
const DOTS_OF_A_MM = 8;
const LETTER_MM = 12 / DOTS_OF_A_MM;
const FONT_MM = LETTER_MM / 0.6;
const LINE_MM = FONT_MM * 1.25;
const MARGIN_MM = 4;
const LOGO_MM = 24;

const styleOf = ({ width, height, isBold, isUnderlined, isReversed }: LetterStyle): string =>
  [
    width > 1 && `font-size:${width}em;line-height:1.2`,
    width === 1 && height > 1 && 'display:inline-block;transform:scaleY(1.7);line-height:2',
    isBold && 'font-weight:bold',
    isUnderlined && 'text-decoration:underline',
    isReversed && 'background:#000;color:#fff',
  ]
    .filter(Boolean)
    .join(';');

const codeWidth = ({ size }: { size?: string }) =>
  Math.min(40, (size ? Number(size) * 2.6 : 320) / DOTS_OF_A_MM);

/** A roll has no pages: a browser that is told of a longer one feeds blank paper. */
function lengthOf(parts: readonly ThermalPart[]): number {
  const lines = parts.map((part) => {
    if (part.kind === 'qr') return codeWidth(part) / LINE_MM + 1;
    if (part.kind === 'barcode') return 0;
    const ends = part.text.split('\n').length - 1;
    // The line feed of a tall line stands behind its tag.
    return part.style.height > 1 ? ends * part.style.height + part.style.height - 1 : ends;
  });
  return Math.ceil(lines.reduce((sum, count) => sum + count, 0) * LINE_MM + 2 * MARGIN_MM);
}

function partHtml(part: ThermalPart): string {
  if (part.kind === 'text') {
    const style = styleOf(part.style);
    const text = escapeHtml(part.text);
    return style ? `<span style="${style}">${text}</span>` : text;
  }
  if (part.kind === 'barcode') return escapeHtml(part.text);
  const code = renderSVG(part.text.trim(), { ecc: 'Q', border: 2 });
  return `<div style="width:${codeWidth(part)}mm;margin:auto">${code}</div>`;
}

/**
 * Draws what a receipt printer would print, for the print dialog of a browser. Several papers are one page: while its dialog is
 * open, a browser on a phone opens no second one.
 */
export function thermalTextToHtml(
  texts: readonly string[],
  paper: PaperWidth,
  title: string,
  logoUrl?: string,
): string {
  const logo = logoUrl ? `<img src="${escapeHtml(logoUrl)}" alt="">` : '';
  const width = columnsOf(paper) * LETTER_MM;
  const papers = texts.map(thermalParts);
  const length = papers.reduce((sum, parts) => sum + lengthOf(parts) + (logo ? LOGO_MM : 0), 0);
  return `<!doctype html><html><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>
@page { size: ${paper} ${length}mm; margin: 0 }
body { margin: ${MARGIN_MM}mm auto 0; width: ${width}mm; color: #000; background: #fff }
pre { margin: 0; font: ${FONT_MM}mm/1.25 "Courier New", Courier, monospace; white-space: pre }
svg { display: block; width: 100% }
img { display: block; margin: 0 auto 2mm; max-width: 35mm; max-height: ${LOGO_MM - 2}mm; filter: grayscale(1) }
hr { margin: ${MARGIN_MM}mm 0; border: 0; border-top: 0.3mm dashed }
</style></head><body>${papers.map((parts) => `${logo}<pre>${parts.map(partHtml).join('')}</pre>`).join('<hr>')}</body></html>`;
}

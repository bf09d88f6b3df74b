import { renderSVG } from 'uqr';
import type { PaperWidth } from '@/apps/korvel/offline/printing/receiptTemplate';
import { escapeDocumentText as escapeHtml } from './documents/documentFields';
import { type LetterStyle, type ThermalPart, thermalParts } from './thermal/escPos';
import { columnsOf } from './thermal/thermalText';

/** A printer's head has 8 dots to the millimetre, and a letter is 12 dots wide. */
const DOTS_OF_A_MM = 8;
const LETTER_MM = 12 / DOTS_OF_A_MM;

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

function partHtml(part: ThermalPart): string {
  if (part.kind === 'text') {
    const style = styleOf(part.style);
    const text = escapeHtml(part.text);
    return style ? `<span style="${style}">${text}</span>` : text;
  }
  if (part.kind === 'barcode') return escapeHtml(part.text);
  const dots = part.size ? Number(part.size) * 2.6 : 320;
  const code = renderSVG(part.text.trim(), { ecc: 'Q', border: 2 });
  return `<div style="width:${Math.min(40, dots / DOTS_OF_A_MM)}mm;margin:auto">${code}</div>`;
}

/** What a receipt printer would print, for the print dialog of a browser. */
export function thermalTextToHtml(text: string, paper: PaperWidth, title: string): string {
  const width = columnsOf(paper) * LETTER_MM;
  return `<!doctype html><html><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>
@page { size: ${paper} 297mm; margin: 0 }
body { margin: 2mm auto; width: ${width}mm; color: #000; background: #fff }
pre { margin: 0; font: ${LETTER_MM / 0.6}mm/1.25 "Courier New", Courier, monospace; white-space: pre }
svg { display: block; width: 100% }
</style></head><body><pre>${thermalParts(text).map(partHtml).join('')}</pre></body></html>`;
}

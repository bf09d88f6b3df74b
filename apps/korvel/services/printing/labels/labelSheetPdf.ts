import { PDFDocument, type PDFFont, rgb, StandardFonts } from 'pdf-lib';
import { encodeProductBarcode } from '@/apps/korvel/services/printing/productBarcode';
import { type BarcodeLabelItem, copiesOf, NO_LABELS } from './barcodeLabels';

// In points. Three columns of seven labels.
const PAGE: [number, number] = [595.28, 841.89];
const COLUMNS = 3;
const A_PAGE = 21;
const BOX = { width: 164, height: 104, left: 39, top: 705.89, stepX: 177, stepY: 113 };
const MOST = 1000;

/** The fonts that every PDF reader has know Latin letters only. */
const readable = (text: string) =>
  text
    .normalize('NFC')
    .replaceAll('₱', 'P')
    .replace(/[^\x20-\x7e\xa1-\xff]/g, '?')
    .trim();

function linesOf(text: string, font: PDFFont): string[] {
  const lines: string[] = [];
  for (const word of readable(text).split(/\s+/)) {
    const last = lines.at(-1);
    const joined = last ? `${last} ${word}` : word;
    if (last !== undefined && font.widthOfTextAtSize(joined, 9) > 152) lines.push(word);
    else lines[Math.max(0, lines.length - 1)] = joined;
  }
  return lines.slice(0, 2).map((line) => line.slice(0, 40));
}

/** Sheets of labels as a file, for where no print dialog makes one. */
export async function buildBarcodeLabelPdfBytes(items: readonly BarcodeLabelItem[]): Promise<Uint8Array> {
  const labels = items.flatMap((item) => Array<BarcodeLabelItem>(copiesOf(item)).fill(item));
  if (labels.length === 0) throw new Error(NO_LABELS);
  if (labels.length > MOST) throw new Error('Export at most 1,000 barcode labels at a time.');
  const file = await PDFDocument.create();
  const plain = await file.embedFont(StandardFonts.Helvetica);
  const bold = await file.embedFont(StandardFonts.HelveticaBold);
  let page = file.addPage(PAGE);
  for (const [index, { value, productName }] of labels.entries()) {
    const slot = index % A_PAGE;
    if (index > 0 && slot === 0) page = file.addPage(PAGE);
    const x = BOX.left + (slot % COLUMNS) * BOX.stepX;
    const y = BOX.top - Math.floor(slot / COLUMNS) * BOX.stepY;
    const { width, height } = BOX;
    page.drawRectangle({ x, y, width, height, borderWidth: 0.6, borderColor: rgb(0.4, 0.4, 0.4) });
    for (const [row, line] of linesOf(productName, bold).entries()) {
      page.drawText(line, { x: x + 6, y: y + 90 - row * 11, size: 9, font: bold });
    }
    const modules = encodeProductBarcode(value);
    const module = 150 / modules.length;
    for (const { index: start, 0: bar } of modules.matchAll(/1+/g)) {
      page.drawRectangle({
        x: x + 7 + start * module,
        y: y + 30,
        width: bar.length * module,
        height: 39,
        color: rgb(0, 0, 0),
      });
    }
    const caption = readable(value);
    const left = Math.max(6, (width - plain.widthOfTextAtSize(caption, 8)) / 2);
    page.drawText(caption, { x: x + left, y: y + 18, size: 8, font: plain });
  }
  return file.save();
}

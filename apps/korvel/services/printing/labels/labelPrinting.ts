import { hasBluetoothPrinting } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import { htmlToPdf, printHtml } from '@/platform/paper/print';
import { shareFile } from '@/platform/paper/share';
import { cacheDirectory, readBytes, writeBytes } from '@/platform/storage/files';
import { buildCode128LabelHtml, type LabelRequest, NO_LABELS } from './barcodeLabels';

function pdfName({ fileName, paper }: LabelRequest): string {
  const name = (fileName ?? `korvel-barcode-labels-${paper}`)
    .replace(/[^a-z0-9._-]+/gi, '-')
    .replace(/-+/g, '-');
  return name.endsWith('.pdf') ? name : `${name}.pdf`;
}

async function pdfOf(request: LabelRequest, html: string): Promise<Uint8Array> {
  const made = await htmlToPdf(html);
  if (made) return readBytes(made);
  const { buildBarcodeLabelPdfBytes } = await import('./labelSheetPdf');
  return buildBarcodeLabelPdfBytes(request.items);
}

/** The labels as a PDF, for another app or a computer with a printer. Answers where it lies. */
export async function exportCode128LabelPdf(request: LabelRequest): Promise<string> {
  if (request.items.length === 0) throw new Error(NO_LABELS);
  const html = buildCode128LabelHtml(request);
  const uri = `${await cacheDirectory()}${pdfName(request)}`;
  await writeBytes(uri, await pdfOf(request, html));
  const title = 'Save or print barcode labels';
  if ((await shareFile({ uri, mimeType: 'application/pdf', title })) === 'not_available')
    await printHtml(html);
  return uri;
}

/** Prints labels on the paper that is loaded. Answers the file of an A4 sheet; rolls print at once. */
export async function printCode128LabelsByPaper(request: LabelRequest): Promise<string | null> {
  const { items, paper } = request;
  if (items.length === 0) throw new Error(NO_LABELS);
  if (!hasBluetoothPrinting()) {
    await printHtml(buildCode128LabelHtml(request));
    return null;
  }
  if (paper === 'a4') return exportCode128LabelPdf(request);
  const { printThermalBarcodeBatch } = await import('./thermalBarcodeBatch');
  await printThermalBarcodeBatch({ items, paper: paper === 'thermal_58mm' ? '58mm' : '80mm' });
  return null;
}

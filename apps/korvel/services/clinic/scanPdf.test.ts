/*
 * Builds a PDF from one picture given twice and reads its page sizes back.
 */
import { PDFDocument } from 'pdf-lib';
import { scanPdf } from './scanPdf';

/** One dot. */
const png = Uint8Array.from(
  atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
  (letter) => letter.charCodeAt(0),
);

test('each photographed sheet is an A4 page of one file', async () => {
  const page = { bytes: png, mimeType: 'image/png' as const };
  const document = await PDFDocument.load(await scanPdf([page, page]));
  // A4 is 595.28 by 841.89 points, so the sizes are rounded before they are compared.
  expect(
    document.getPages().map((each) => [Math.round(each.getWidth()), Math.round(each.getHeight())]),
  ).toEqual([
    [595, 842],
    [595, 842],
  ]);
});

import { PDFDocument } from 'pdf-lib';

export interface ScannedPage {
  bytes: Uint8Array;
  mimeType: 'image/jpeg' | 'image/png';
}

const MM = 72 / 25.4;
const A4 = { width: 210 * MM, height: 297 * MM };
const MARGIN = 8 * MM;

/** One A4 page for each picture, whole and undistorted. It is written here: a printer's service would leave copies behind. */
export async function scanPdf(pages: readonly ScannedPage[]): Promise<Uint8Array<ArrayBuffer>> {
  const document = await PDFDocument.create();
  for (const { bytes, mimeType } of pages) {
    const picture = await (mimeType === 'image/png' ? document.embedPng(bytes) : document.embedJpg(bytes));
    const room = { width: A4.width - 2 * MARGIN, height: A4.height - 2 * MARGIN };
    const { width, height } = picture.scaleToFit(room.width, room.height);
    const page = document.addPage([A4.width, A4.height]);
    page.drawImage(picture, { width, height, x: (A4.width - width) / 2, y: (A4.height - height) / 2 });
  }
  return new Uint8Array(await document.save());
}

import { newestTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { htmlToPdf, printHtml } from '@/platform/paper/print';
import { shareFile } from '@/platform/paper/share';
import { cacheDirectory, readBytes, writeBytes, writeText } from '@/platform/storage/files';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { type CellValue, rowsToCsv } from '@/platform/values/csvText';
import { editedDocument } from './documents/documentEdits';
import { isInternalDocument } from './documents/documentFields';
import { inTurns } from './inTurns';
import { rowsToPrintableHtml, type TableDetails, tableColors, tableNote } from './tableHtml';
import type { SheetCell } from './xlsxFile';

type Rows = ReadonlyArray<readonly CellValue[]>;

const BYTE_ORDER_MARK = '\uFEFF';
const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

function safeFileBase(fileName: string): string {
  const base = fileName
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 110);
  return base || `ortano-export-${philippineBusinessDate()}`;
}

/** Hands a file of the cache to the person: to another app, a drive, or the downloads of a browser. */
async function hand(title: string, mimeType: string, write: (uri: string) => Promise<void>): Promise<string> {
  const uri = `${await cacheDirectory()}${title}`;
  await write(uri);
  if ((await shareFile({ uri, mimeType, title })) === 'not_available') {
    throw new Error('File sharing is not available on this device.');
  }
  return uri;
}

/** Spreadsheets read its letters right by the mark in front. */
export async function exportCsvText(fileName: string, csvText: string): Promise<void> {
  const text = csvText.startsWith(BYTE_ORDER_MARK) ? csvText : BYTE_ORDER_MARK + csvText;
  await hand(`${safeFileBase(fileName)}.csv`, 'text/csv', (uri) => writeText(uri, text));
}

export async function exportRowsCsv(fileName: string, headers: readonly string[], rows: Rows): Promise<void> {
  const parts: string[] = [];
  await inTurns([headers, ...rows], ([first = [], ...others]) => parts.push(rowsToCsv(first, others)));
  await exportCsvText(fileName, parts.join('\n'));
}

/** Answers the address of the file. */
export async function exportRowsXlsx(
  fileName: string,
  sheetName: string,
  headers: readonly string[],
  rows: Rows,
): Promise<string> {
  const { buildXlsx } = await import('./xlsxFile');
  const book = await buildXlsx(sheetName, headers, rows);
  return hand(`${safeFileBase(fileName)}.xlsx`, XLSX, (uri) => writeBytes(uri, book));
}

/** A workbook that is made elsewhere. */
export const exportBook = (fileName: string, book: Uint8Array): Promise<string> =>
  hand(`${safeFileBase(fileName)}.xlsx`, XLSX, (uri) => writeBytes(uri, book));

/** Answers the address of the file. */
export async function exportSheet(
  fileName: string,
  sheetName: string,
  widths: readonly number[],
  rows: ReadonlyArray<readonly SheetCell[]>,
): Promise<string> {
  const { buildSheet } = await import('./xlsxFile');
  const book = await buildSheet(sheetName, widths, rows);
  return hand(`${safeFileBase(fileName)}.xlsx`, XLSX, (uri) => writeBytes(uri, book));
}

const handPdf = async (fileName: string, file: Uint8Array): Promise<void> => {
  await hand(`${safeFileBase(fileName)}.pdf`, 'application/pdf', (uri) => writeBytes(uri, file));
};

/** A browser makes the file in its print dialog, unless there is something better to do. */
export async function exportHtmlPdf(
  fileName: string,
  html: string,
  inBrowser: (html: string) => Promise<void> = printHtml,
): Promise<void> {
  if (isInternalDocument(html)) throw new Error('This document stays in the shop.');
  const edited = await editedDocument(html);
  const made = await htmlToPdf(edited);
  if (!made) return inBrowser(edited);
  await handPdf(fileName, await readBytes(made));
}

/** A page is laid out in one go: with more rows, the screen would answer nobody for seconds. */
const LONGEST_PAGE = 1000;

export async function exportRowsPdf(
  fileName: string,
  title: string,
  headers: readonly string[],
  rows: Rows,
  { onProgress, ...details }: TableDetails & { onProgress?: (part: number) => void } = {},
): Promise<void> {
  const session = await getKorvelSession().catch(() => null);
  const hasColors = session && getBusinessVertical(session.businessVertical).colorsTables;
  const template = hasColors ? await newestTemplate(session) : undefined;
  const page =
    rows.length <= LONGEST_PAGE ? rowsToPrintableHtml(title, headers, rows, template, details) : null;
  const made = page && (await htmlToPdf(page));
  if (made) return handPdf(fileName, await readBytes(made));
  const { buildTablePdf, canWrite } = await import('./tablePdf');
  if (page && !canWrite([headers, ...rows, details.sums ?? []])) return printHtml(page);
  const table = { title, note: tableNote(rows.length), headers, rows, ...details, ...tableColors(template) };
  await handPdf(fileName, await buildTablePdf(table, onProgress));
}

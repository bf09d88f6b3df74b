import { cacheDirectory, writeText } from '@/platform/files';
import { shareFile } from '@/platform/share';

const BYTE_ORDER_MARK = '\uFEFF';

function safeFileBase(fileName: string): string {
  const base = fileName
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 110);
  return base || `ortano-export-${new Date().toISOString().slice(0, 10)}`;
}

/** Hands the text to the person as a file; spreadsheets read its letters right by the mark in front. */
export async function exportCsvText(fileName: string, csvText: string): Promise<void> {
  const title = `${safeFileBase(fileName)}.csv`;
  const uri = `${await cacheDirectory()}${title}`;
  await writeText(uri, csvText.startsWith(BYTE_ORDER_MARK) ? csvText : BYTE_ORDER_MARK + csvText);
  await shareFile({ uri, mimeType: 'text/csv', title });
}

// Stand-in: files for print come with receipts and documents.
export async function exportRowsPdf(
  _fileName: string,
  _title: string,
  _headers: readonly string[],
  _rows: ReadonlyArray<readonly unknown[]>,
): Promise<void> {
  throw new Error('PDF files cannot be made on this device yet.');
}

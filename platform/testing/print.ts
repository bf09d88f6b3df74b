/*
 * Collects the HTML sent to the print dialog or made into a file. Such a file holds the HTML
 * itself, so a test can read it back as text.
 */
import { writeText } from './files';
import { onReset } from './reset';
import { webPage } from './webPage';

let printed: string[] = [];
let files: string[] = [];

onReset(() => {
  printed = [];
  files = [];
});

export const printsReceiptsInDialog = (): boolean => webPage !== null;

export async function printHtml(html: string): Promise<void> {
  printed.push(html);
}

export async function htmlToPdf(html: string): Promise<string | null> {
  // Named by the files made before it: the first is 0.pdf, the second 1.pdf.
  const uri = `file:///cache/Print/${files.length}.pdf`;
  files.push(html);
  await writeText(uri, html);
  return uri;
}

/** The documents that went to the print dialog, and those that became files. */
export const testPrint = {
  printed: (): readonly string[] => printed,
  files: (): readonly string[] => files,
};

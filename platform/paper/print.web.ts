import { sha256Bytes } from '@/platform/values/crypto.web';
import { FITS_COPIES, PRINTS_ITSELF } from './printPage';

const KEPT_MS = 60_000;

export const printsReceiptsInDialog = (): boolean => true;

/**
 * Documents hold what strangers have typed, and a script in it could read all that the till has: only our own
 * may run.
 */
export async function withoutForeignScripts(html: string): Promise<string> {
  const hash = await sha256Bytes(new TextEncoder().encode(FITS_COPIES));
  const own = `'sha256-${btoa(String.fromCharCode(...hash))}'`;
  const rule = `<meta http-equiv="Content-Security-Policy" content="script-src ${own}">`;
  const content = html.replace(PRINTS_ITSELF, '');
  return /<head\b[^>]*>/i.test(content)
    ? content.replace(/<head\b[^>]*>/i, (head) => head + rule)
    : rule + content;
}

/** Prints the document alone: the app around it stays off the paper. */
export async function printHtml(html: string): Promise<void> {
  const page = await withoutForeignScripts(html);
  return new Promise((resolve, reject) => {
    const frame = document.createElement('iframe');
    frame.ariaHidden = 'true';
    frame.tabIndex = -1;
    frame.dataset.printed = '';
    // A frame that is not laid out comes out empty.
    frame.style.cssText = 'position:fixed;left:-10000px;top:0;width:210mm;height:297mm;border:0';
    const pageTitle = document.title;
    let isGone = false;
    function remove() {
      if (isGone) return;
      isGone = true;
      document.title = pageTitle;
      frame.remove();
    }
    frame.onload = () => {
      const view = frame.contentWindow;
      if (!view) return reject(new Error('This browser cannot print.'));
      view.addEventListener('afterprint', remove);
      setTimeout(remove, KEPT_MS);
      // Browsers name the PDF file after the page.
      document.title = view.document.title || pageTitle;
      view.focus();
      view.print();
      resolve();
    };
    frame.srcdoc = page;
    document.body.append(frame);
  });
}

export const htmlToPdf = async (_html: string): Promise<string | null> => null;

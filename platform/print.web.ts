import { PRINTS_ITSELF } from './printPage';

const KEPT_MS = 60_000;

/** Prints the document alone: the app around it stays off the paper. */
export function printHtml(html: string): Promise<void> {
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
      const page = frame.contentWindow;
      if (!page) return reject(new Error('This browser cannot print.'));
      page.addEventListener('afterprint', remove);
      setTimeout(remove, KEPT_MS);
      // Browsers name the PDF file after the page.
      document.title = page.document.title || pageTitle;
      page.focus();
      page.print();
      resolve();
    };
    frame.srcdoc = html.replace(PRINTS_ITSELF, '');
    document.body.append(frame);
  });
}

export const htmlToPdf = async (_html: string): Promise<string | null> => null;

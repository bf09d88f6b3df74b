import { FITS_COPIES } from '@/platform/paper/printPage';

// Two copies on one sheet: one for the customer, one for the shop.

const COPY = { width: 200, height: 143.5 };

export const refusesTwoCopies = (title: string): boolean =>
  /sales contract|inventory report|payroll summary|payroll register/i.test(title);

export const isLandscape = (html: string): boolean =>
  /@page\b[^{]*\{[^}]*\bsize\s*:\s*A4\s+landscape\b/i.test(html);

/** Android prints without running scripts: there, what the document holds has to tell how small it must be. */
function likelyScale(content: string): number {
  const lines = content.match(/<(tr|p|li|br|h\d|section)\b/gi)?.length ?? 0;
  return Math.min(0.7, Math.max(0.08, COPY.height / (60 + 8 * lines)));
}

const bodyOf = (html: string) => /<body\b[^>]*>([\s\S]*)<\/body>/i.exec(html)?.[1] ?? html;

/** A long list would shrink until nobody can read it. */
export const isReadableTwice = (html: string): boolean => likelyScale(bodyOf(html)) >= 0.5;

/** The document twice on one A4 sheet, each as large as its half allows. */
export function printableHtml(html: string): string {
  const content = bodyOf(html);
  const scale = likelyScale(content);
  const copy = `<section class="document-copy"><div>${content}</div></section>`;
  const head = `<style id="copies-per-page">
@page { size: A4 portrait; margin: 0 }
html, body { width: 210mm; margin: 0 !important; padding: 0 !important; background: #fff; print-color-adjust: exact; -webkit-print-color-adjust: exact }
.copy-sheet { box-sizing: border-box; width: 210mm; height: 297mm; padding: 5mm; overflow: hidden; display: grid; grid-template-columns: ${COPY.width}mm; grid-auto-rows: ${COPY.height}mm }
.document-copy { box-sizing: border-box; width: ${COPY.width}mm; height: ${COPY.height}mm; overflow: hidden; border-bottom: 1px dashed #777 }
.document-copy > div { width: ${(COPY.width / scale).toFixed(1)}mm; transform: scale(${scale.toFixed(3)}); transform-origin: 0 0 }
</style><script id="fit-document-copies">${FITS_COPIES}</script>`;
  const sheet = `<body><div class="copy-sheet">${copy}${copy}</div></body>`;
  const end = html.indexOf('</head>');
  if (end < 0) {
    return `<!doctype html><html><head><meta charset="utf-8">${head}</head>${sheet}</html>`;
  }
  // A function: the document's own "$" are no places to fill.
  const rest = html.slice(end).replace(/<body\b[\s\S]*<\/body>/i, () => sheet);
  return html.slice(0, end) + head + rest;
}

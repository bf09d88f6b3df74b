import { escapeDocumentText } from './documentFields';

export interface PrintedPage {
  title: string;
  /** The size in the form of "@page": "A4 portrait". */
  size?: string;
  /** Around the content. "0": the content keeps its own distance. */
  margin?: string;
  style: string;
  /** Attributes of the page's body: see `documentIdentity`. */
  attributes?: string;
  /** HTML. */
  body: string;
}

/** The HTML around whatever is printed: its paper, its colours as they are, and no row that is cut in two. */
export const printedPage = ({
  title,
  size = 'A4 portrait',
  margin = '11mm',
  style,
  attributes = '',
  body,
}: PrintedPage): string =>
  `<!doctype html><html><head><meta charset="utf-8"><title>${escapeDocumentText(title)}</title><style>
@page { size: ${size}; margin: ${margin} }
* { box-sizing: border-box }
body { margin: 0; font: 11px/1.4 Arial, Helvetica, sans-serif; color: #111; background: #fff; print-color-adjust: exact; -webkit-print-color-adjust: exact }
table { width: 100%; border-collapse: collapse }
tr { break-inside: avoid }
@media screen { body { padding: ${margin} } }
${style}</style></head><body ${attributes}>${body}</body></html>`;

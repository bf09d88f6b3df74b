// Documents are HTML pages. What a person may change in one stands in a marked span; the page's body says whose document
// it is, so that the changes are found again.

import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

export type DocumentFieldEdits = Readonly<Record<string, string>>;

export interface DocumentField {
  key: string;
  label: string;
  value: string;
}

const entities: ReadonlyArray<readonly [sign: string, entity: string]> = [
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&#39;'],
];
const entityOf = new Map(entities);
const signOf = new Map(entities.map(([sign, entity]) => [entity, sign]));

/** Escapes a text for the content of an element and for a value in double quotes. */
export const escapeDocumentText = (value: unknown): string =>
  String(value ?? '').replace(/[&<>"']/g, (sign) => entityOf.get(sign) ?? sign);

export const plainText = (escaped: string) =>
  escaped.replace(/&(?:amp|lt|gt|quot|#39);/g, (entity) => signOf.get(entity) ?? entity);

export const documentTextField = (key: string, value: string | number | undefined, label: string): string =>
  `<span data-document-field="${escapeDocumentText(key)}" aria-label="${escapeDocumentText(label)}">${escapeDocumentText(value)}</span>`;

const markedSpans = /(<span\b[^>]*?\sdata-document-field="([^"]*)"[^>]*>)([\s\S]*?)(<\/span>)/g;

/** Lists the fields in the order of the document; one that stands in it twice is listed twice. */
export const documentFields = (html: string): DocumentField[] =>
  Array.from(html.matchAll(markedSpans), ([, tag = '', key = '', value = '']) => ({
    key: plainText(key),
    label: plainText(/\saria-label="([^"]*)"/.exec(tag)?.[1] ?? key),
    value: plainText(value),
  }));

export const applyDocumentFieldEdits = (html: string, edits: DocumentFieldEdits): string =>
  html.replace(markedSpans, (span, tag: string, key: string, _value, end: string) => {
    const edited = Object.hasOwn(edits, plainText(key)) ? edits[plainText(key)] : undefined;
    return edited === undefined ? span : tag + escapeDocumentText(edited) + end;
  });

/** Begins the keys under which changes are kept. */
export const DOCUMENT_EDITS = '@korvel/document-edits/v1/';

/** Stands inside the start tag of the document's body. */
export const documentIdentity = (businessId: string, branchId: string, kind: string, id: string): string =>
  `data-document-storage-key="${escapeDocumentText([businessId, branchId, kind, id].join(':'))}"`;

/** Stands beside the identity of a document that never leaves the shop. */
export const INTERNAL_DOCUMENT = 'data-document-internal="true"';

export const isInternalDocument = (html: string): boolean =>
  /<body\b[^>]*?\sdata-document-internal="true"/i.test(html);

/**
 * The key under which the changes of this document are kept; null for one that bears no identity. Begins with
 * business and branch.
 */
export function documentStorageKey(html: string): string | null {
  const [, escaped] = /<body\b[^>]*?\sdata-document-storage-key="([^"]+)"/i.exec(html) ?? [];
  if (!escaped) return null;
  const parts = plainText(escaped).split(':');
  // Reports of the stock belong to no branch, and its slips name their kind first.
  if (parts[0] === 'inventory-report') return [`${DOCUMENT_EDITS}:`, ...parts].join(':');
  if (parts[0] !== 'inventory-slip') return DOCUMENT_EDITS + parts.join(':');
  const [kind, businessId, branchId, ...rest] = parts;
  return DOCUMENT_EDITS + [businessId, branchId, kind, ...rest].join(':');
}

/** The branch whose document it is. */
export function documentPlace(html: string): BranchScope | undefined {
  const [businessId, branchId] = documentStorageKey(html)?.slice(DOCUMENT_EDITS.length).split(':') ?? [];
  return businessId && branchId ? { businessId, branchId } : undefined;
}

import { documentEdits } from '@/apps/korvel/services/printing/printingStores';
import {
  applyDocumentFieldEdits,
  type DocumentFieldEdits,
  documentFields,
  documentStorageKey,
} from './documentFields';

/** All that was ever kept for this document. None where that cannot be read. */
export async function loadKeptEdits(html: string): Promise<DocumentFieldEdits> {
  const key = documentStorageKey(html);
  const nothing: DocumentFieldEdits = {};
  return key
    ? documentEdits
        .of(key)
        .load()
        .catch(() => nothing)
    : nothing;
}

/** Reads what somebody has changed in this document. */
export async function loadDocumentEdits(html: string): Promise<DocumentFieldEdits> {
  const edits = await loadKeptEdits(html);
  const known = new Set(documentFields(html).map((field) => field.key));
  return Object.fromEntries(Object.entries(edits).filter(([field]) => known.has(field)));
}

/** A document without an identity keeps its changes only as long as it is shown. */
export async function saveDocumentEdits(html: string, edits: DocumentFieldEdits): Promise<void> {
  const key = documentStorageKey(html);
  if (key) await documentEdits.of(key).save(edits);
}

/** The document as it was last corrected. */
export const editedDocument = async (html: string): Promise<string> =>
  applyDocumentFieldEdits(html, await loadDocumentEdits(html));

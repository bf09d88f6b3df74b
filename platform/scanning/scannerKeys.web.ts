import { MOST_BETWEEN_MS, ScannedKeys } from './scannedKeys';

/** A browser's page hears every key, whatever has the focus. */
export const hearsScannersAnywhere = true;

type Field = HTMLInputElement | HTMLTextAreaElement;

interface Before {
  field: Field;
  value: string;
  start: number | null;
  end: number | null;
}

const isField = (element: EventTarget | null): element is Field =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Fills the field as if somebody had typed: React hears of it, too. What was marked is marked again, and goes with the next key. */
function restore({ field, value, start, end }: Before) {
  const kind = field instanceof HTMLInputElement ? HTMLInputElement : HTMLTextAreaElement;
  Object.getOwnPropertyDescriptor(kind.prototype, 'value')?.set?.call(field, value);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  // A field for an email or a number knows no place in its text.
  if (start !== null) field.setSelectionRange(start, end);
}

/**
 * Hears a barcode scanner, which types like a keyboard and ends with Enter. What it typed into a field is taken out
 * again, and its Enter presses no button.
 */
export function listenToScanner(onScan: (code: string) => void): () => void {
  const keys = new ScannedKeys();
  let before: Before | undefined;
  let scannedAt = Number.NEGATIVE_INFINITY;

  function hear(event: KeyboardEvent) {
    if (event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
    const { isFirst, code } = keys.press(event.key, event.timeStamp);
    if (isFirst) {
      const { target } = event;
      before = isField(target)
        ? { field: target, value: target.value, start: target.selectionStart, end: target.selectionEnd }
        : undefined;
    }
    // Some scanners end with two: the second one would press a button.
    const isSecondEnter = event.key === 'Enter' && event.timeStamp - scannedAt <= MOST_BETWEEN_MS;
    if (code === undefined && !isSecondEnter) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (code === undefined) return;
    scannedAt = event.timeStamp;
    if (before?.field.isConnected) restore(before);
    onScan(code);
  }

  window.addEventListener('keydown', hear, { capture: true });
  return () => window.removeEventListener('keydown', hear, { capture: true });
}

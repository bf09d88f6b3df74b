import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';

const RECEIPT_PREFIX = 'KORVEL:RECEIPT:';

const parse = (text: string): URL | null => {
  try {
    return new URL(text);
  } catch {
    return null;
  }
};

const decode = (text: string): string => {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
};

/** A link of the business as somebody typed it; null when it leads nowhere. */
export function normalizeReceiptLink(text?: string): string | null {
  const typed = text?.trim();
  if (!typed) return null;
  const url = parse(/^https?:\/\//i.test(typed) ? typed : `https://${typed}`);
  return url && /^https?:$/.test(url.protocol) ? url.href : null;
}

/** The receipt that was scanned or typed, in whatever form its code came: lists show it as "#0060". */
export function normalizeReceiptLookupInput(text?: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: scanners send them along.
  let key = (text ?? '').replace(/[\0-\x1f\x7f]/g, '').trim();
  if (/^https?:\/\//i.test(key)) key = parse(key)?.searchParams.get('receipt') || key;
  key = key.replace(/^KORVEL:RECEIPT:/i, '').trim();
  if (key.length > 2 && key.startsWith('*') && key.endsWith('*')) key = key.slice(1, -1).trim();
  return decode(key)
    .replace(/[\r\n\t]/g, '')
    .trim()
    .replace(/^#/, '');
}

/** Leads to the sale in the web app; where there is none, the app itself still reads the code. */
export function buildTransactionLookupUrl(text: string): string {
  const key = normalizeReceiptLookupInput(text);
  if (!key) return '';
  if (!KORVEL_WEB_APP_URL) return RECEIPT_PREFIX + key;
  return `${KORVEL_WEB_APP_URL.replace(/\/+$/, '')}/transactions?receipt=${encodeURIComponent(key)}`;
}

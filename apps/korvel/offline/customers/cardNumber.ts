/** The end of a pass's token, by which its card is called. */
export const passNumberOf = (token: string): string =>
  token.replaceAll('-', '').toUpperCase().slice(-12).padStart(12, '0');

/**
 * Reads the number off a card or a phone that was scanned, or off what people type from it; null for any
 * other text.
 */
export function cardIn(text: string): { number: string } | { memberCode: string } | null {
  const [, token] = /[?&]pass=([0-9a-f-]{36})/i.exec(text) ?? [];
  if (token) return { number: passNumberOf(token) };
  const [, number] = /^ZDR-?([0-9A-Z]{12})$/.exec(text.toUpperCase().replace(/[\s-]+/g, '')) ?? [];
  if (number) return { number };
  const [, memberCode] = /(?:^|:)(PM-\d{6,})$/.exec(text.trim().toUpperCase()) ?? [];
  return memberCode ? { memberCode } : null;
}

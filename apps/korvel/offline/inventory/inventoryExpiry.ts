/** An expiry is a date or a short label from the package ("EXP 12/26"); blank is none. */
export function isValidInventoryExpiry(text: string | undefined): boolean {
  const label = (text ?? '').trim();
  return label.length <= 48 && /^[\p{L}\p{N}\s.,/-]*$/u.test(label);
}

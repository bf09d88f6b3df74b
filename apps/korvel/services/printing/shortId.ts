/** Tells when it was made, and apart from others of the same millisecond. */
export const shortId = (kind: string, now = Date.now()): string =>
  `${kind}-${now}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;

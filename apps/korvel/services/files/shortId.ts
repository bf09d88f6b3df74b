import { randomLetters } from '@/platform/values/randomLetters';
/** Tells when it was made, and apart from others of the same millisecond. */
export const shortId = (kind: string, now = Date.now()): string => `${kind}-${now}-${randomLetters(6)}`;

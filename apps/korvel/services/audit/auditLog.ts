import { randomLetters } from '@/platform/values/randomLetters';

const KEPT = 500;

/** What a log of this device keeps of a list that stands newest first. */
export const newestOf = <T>(entries: readonly T[]): T[] => entries.slice(0, KEPT);

export const shortId = (prefix: string): string => `${prefix}-${Date.now().toString(36)}-${randomLetters(5)}`;

import { writtenAs } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';

// How the owner's figures and rows read, whatever feature they belong to.

export const MAX_FEATURE_ROWS = 20;

const moment = writtenAs({
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export const featureMoney = (amount: unknown): string => formatPeso(Number(amount ?? 0));

export const featureTime = (time: string | undefined): string =>
  Number.isNaN(Date.parse(time ?? '')) ? 'Time unavailable' : moment(time);

interface Dated {
  updatedAt?: string;
  createdAt?: string;
}

const lastTouched = (record: Dated) => Date.parse(record.updatedAt ?? record.createdAt ?? '') || 0;

export const newestFirst = <T extends Dated>(records: readonly T[]): T[] =>
  [...records].sort((a, b) => lastTouched(b) - lastTouched(a));

/** The latest readable time of what a feature was built from. */
export function sourceTime(times: ReadonlyArray<string | undefined>): string {
  const readable = times.map((time) => Date.parse(time ?? '')).filter(Number.isFinite);
  // One by one: no engine takes a busy shop's records as arguments of one call.
  const latest = readable.reduce((newest, time) => Math.max(newest, time), Number.NEGATIVE_INFINITY);
  return new Date(readable.length > 0 ? latest : Date.now()).toISOString();
}

export const sourceTimeOf = (records: readonly Dated[]): string =>
  sourceTime(records.flatMap((record) => [record.updatedAt, record.createdAt]));

export const sumOf = <T>(records: readonly T[], amountOf: (record: T) => number | undefined): number =>
  records.reduce((total, record) => total + (Number(amountOf(record)) || 0), 0);

export const plural = (count: number, word: string): string => `${count} ${word}${count === 1 ? '' : 's'}`;

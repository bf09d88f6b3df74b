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

export const sumOf = <T>(records: readonly T[], amountOf: (record: T) => number | undefined): number =>
  records.reduce((total, record) => total + (Number(amountOf(record)) || 0), 0);

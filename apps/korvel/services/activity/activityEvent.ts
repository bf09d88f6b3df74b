import type { ActivityCategory } from '@/apps/korvel/offline/audit/activityCategory';

/** One thing that happened, as screens tell it, whichever record says so. */
export interface ActivityEvent {
  /** No other event of the feed has the same. */
  id: string;
  type: string;
  category: ActivityCategory;
  title: string;
  description: string;
  /** The facts of the description that somebody typed. */
  typed?: readonly string[];
  color: string;
  /** Somebody tried it, and it was refused or broken off. */
  hasFailed?: boolean;
  createdAt: string;
  /** The record that it is about. */
  sourceId?: string;
  meta?: {
    reason?: string;
    authorizedBy?: string;
    receiptNo?: string;
    transactionNumber?: string;
    amount?: number;
    itemCount?: number;
    paymentMethod?: string;
    /** The device on which it was done. */
    device?: string;
  };
}

export const activityColors = {
  green: '#2F7D79',
  red: '#C62828',
  orange: '#EF6C00',
  blue: '#1565C0',
  purple: '#6A1B9A',
  muted: '#5D756B',
} as const;

const MINUTE_MS = 60_000;

const ago = (count: number, one: string, many: string) =>
  ({ text: `{count} ${count === 1 ? one : many} ago`, count }) as const;

/** A sentence with its number, to be said in the reader's language. A time that lies ahead is now. */
export function timeAgo(createdAt: string, now = Date.now()): { text: string; count?: number } {
  const time = Date.parse(createdAt);
  if (Number.isNaN(time)) return { text: 'time unavailable' };
  const minutes = Math.floor(Math.max(0, now - time) / MINUTE_MS);
  if (minutes < 1) return { text: 'just now' };
  if (minutes < 60) return ago(minutes, 'min', 'mins');
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return ago(hours, 'hr', 'hrs');
  return ago(Math.floor(hours / 24), 'day', 'days');
}

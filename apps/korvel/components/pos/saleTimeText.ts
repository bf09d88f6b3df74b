import { dayText, writtenAs } from '@/platform/values/businessDate';

const clock = writtenAs({ hour: '2-digit', minute: '2-digit' });

/** "Jan 5, 2025" and "02:30 PM". */
export const saleTimeText = (time: string): [date: string, time: string] => [dayText(time), clock(time)];

import { dayText } from '@/platform/values/businessDate';
import { clockText } from '@/platform/values/timeTexts';

/** "Jan 5, 2025" and "2:30 PM". */
export const saleTimeText = (time: string): [date: string, time: string] => [dayText(time), clockText(time)];

import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

/** Asked before a check is worthless for good, wherever it is kept. */
export const checkHasFailed = (amount: number) => ({
  title: 'Has this check failed?',
  message: fillText('{amount} then counts as not paid, and this check cannot be changed any more.', {
    amount: formatPeso(amount),
  }),
  confirmLabel: 'It has failed',
});

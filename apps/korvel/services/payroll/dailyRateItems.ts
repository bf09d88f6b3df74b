import type { PayDay } from '@/apps/korvel/offline/payroll/types';
import { roundMoney } from '@/platform/values/money';
import type { ItemChoice } from './payrollService';

/**
 * Answers how much another rate adds to these days, or takes off them. The usual rate takes back one that was
 * set before.
 */
export function dailyRateItems(
  days: readonly PayDay[],
  dates: readonly string[],
  rate: number,
  isForWeekends: boolean,
): Record<string, ItemChoice> {
  const usual = days[0]?.dailyRate ?? 0;
  return Object.fromEntries(
    dates.map((date): [string, ItemChoice] => {
      const day = days.find((other) => other.date === date);
      // A salary has no base pay for a rest day: all of the rate is added.
      const isBeside = day?.base === 0 && day.hours > 0;
      const difference = roundMoney(rate - (isBeside ? 0 : (day?.dailyRate ?? usual)));
      if (difference === 0) return [`rate:${date}`, 'automatic'];
      return [
        `rate:${date}`,
        {
          type: difference > 0 ? 'allowance' : 'deduction',
          label: isForWeekends ? 'Weekend rate adjustment' : 'Daily rate adjustment',
          amount: Math.abs(difference),
          date,
          dailyRate: rate,
        },
      ];
    }),
  );
}

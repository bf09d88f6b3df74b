import { bills } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { Reminder } from '@/apps/korvel/services/notifications/reminder';
import type { ReminderSource } from '@/apps/korvel/services/notifications/reminders';
import { businessDateIn } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { daysUntilDue } from './billService';

const DAYS_AHEAD = 3;

function titleOf(name: string, days: number): string {
  if (days === 0) return fillText('{bill}: due today', { bill: name });
  if (days === 1) return fillText('{bill}: due tomorrow', { bill: name });
  if (days > 1) return fillText('{bill}: due in {count} days', { bill: name, count: days });
  return days === -1
    ? fillText('{bill}: 1 day late', { bill: name })
    : fillText('{bill}: {count} days late', { bill: name, count: -days });
}

export const billReminders: ReminderSource = {
  for: ['bills.manage'],
  async list(branch) {
    const due = await bills.find(branch, {
      where: 'paid_at IS NULL AND due <= ?',
      params: [businessDateIn(DAYS_AHEAD)],
      order: 'due',
      limit: 10,
    });
    return due.map((bill): Reminder => {
      const days = daysUntilDue(bill);
      return {
        id: `bill:${bill.id}`,
        title: titleOf(bill.name, days),
        message: fillText('{amount} · tap to pay', { amount: formatPeso(bill.amount) }),
        route: '/korvel/bills',
        tone: days < 0 ? 'danger' : 'warning',
      };
    });
  },
};

import type { ReminderSource } from '@/apps/korvel/services/notifications/reminders';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { creditService } from './creditService';

export const utangReminders: ReminderSource = {
  for: ['credit.manage'],
  async list(branch) {
    const { overdue, overdueAccounts: count } = await creditService.totals(branch);
    if (count === 0) return [];
    return [
      {
        id: 'utang',
        title:
          count === 1
            ? 'One customer is late with their utang'
            : fillText('{count} customers are late with their utang', { count }),
        message: fillText('{amount} · tap to see who', { amount: formatPeso(overdue / 100) }),
        route: '/korvel/credit',
        tone: 'danger',
      },
    ];
  },
};

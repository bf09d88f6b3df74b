import type { ReminderSource } from '@/apps/korvel/services/notifications/reminders';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { reportedPayments } from './creditPaymentRequests';
import { creditService } from './creditService';
import { customerService } from './customerService';

/** Customers tell of payments on their own page: the utang is lower once somebody has seen the money. */
export const paymentReminders: ReminderSource = {
  for: ['credit.manage'],
  async list(branch) {
    const payments = await reportedPayments(branch);
    const [first, another] = payments;
    if (!first) return [];
    const payer = await customerService.getCustomer(first.customerId);
    const amount = formatPeso(payments.reduce((sum, payment) => sum + payment.amount, 0));
    return [
      {
        id: 'reported-payments',
        title: 'Utang payment received for review',
        message: another
          ? fillText('{count} customers · {amount}', { count: payments.length, amount })
          : fillText('{name} · {amount}', { name: payer?.customerName ?? 'Customer', amount }),
        route: another
          ? '/korvel/credit'
          : `/korvel/customers?customerId=${first.customerId}&reviewPayment=${first.id}`,
        tone: 'warning',
      },
    ];
  },
};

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

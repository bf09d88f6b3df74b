import {
  inBursts,
  type Notice,
  type NoticeSource,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { daysUntil, dueDatesToTell, dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills, type StoredBill } from '@/apps/korvel/offline/purchasing/spendingRecords';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const MOST = 60;

function reminderOf(bill: StoredBill): Notice {
  const { id, name, updatedAt } = bill;
  const { balance: amount, dueDate } = standingOf(bill);
  const days = daysUntil(dueDate);
  const told = { bill: name, amount: formatPeso(amount), date: dayText(dueDate), count: days };
  const about = {
    ...({ category: 'money', relatedRoute: '/korvel/bills', relatedEntityId: id, subject: name } as const),
    ...{ createdAt: dueToday(updatedAt), isTask: true },
  };
  if (days < 0) {
    return {
      ...about,
      id: stableId('bill-overdue', id, -days),
      priority: 'urgent',
      title: 'Bill overdue',
      message: fillText('{bill} was due on {date}. Amount: {amount}.', told),
    };
  }
  if (days === 0) {
    return {
      ...about,
      id: stableId('bill-due-today', id),
      priority: 'urgent',
      title: 'Bill due today',
      message: fillText('{bill} is due today. Amount: {amount}.', told),
    };
  }
  return {
    ...about,
    id: stableId('bill-due-soon', id),
    priority: 'warning',
    title: 'Bill due soon',
    message: fillText(
      days === 1
        ? '{bill} is due in 1 day. Amount: {amount}.'
        : '{bill} is due in {count} days. Amount: {amount}.',
      told,
    ),
  };
}

export const billReminders: NoticeSource = {
  for: ['bills.manage'],
  domains: ['bills'],
  async list(branch, { billUpcomingDays, billOverdueDays }) {
    const dates = dueDatesToTell(billUpcomingDays, billOverdueDays);
    const due = await bills.find(branch, {
      where: `paid_at IS NULL AND due IN (${dates.map(() => '?').join()})`,
      params: dates,
      order: 'due',
      limit: MOST,
    });
    return inBursts(due.map(reminderOf), (count) => fillText('{count} bills to pay', { count }));
  },
};

import {
  inBursts,
  type Notice,
  type NoticeSource,
  openingOne,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { daysUntil, dueDatesToTell, dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { paperOf, standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { StoredBill } from '@/apps/korvel/offline/purchasing/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { dayText } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const MOST = 60;

function reminderOf(bill: StoredBill): Notice {
  const { id, name, updatedAt } = bill;
  const { balance: amount, dueDate } = standingOf(bill);
  const days = daysUntil(dueDate);
  const told = { bill: name, amount: formatPeso(amount), date: dayText(dueDate), count: days };
  const about = {
    category: 'money',
    relatedEntityId: id,
    subject: name,
    createdAt: dueToday(updatedAt),
    isTask: true,
  } satisfies Partial<Notice>;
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

/** Two devices that were apart have each entered the same paper: it would be paid twice. */
async function enteredTwice(branch: BranchScope): Promise<Notice[]> {
  const recent = await bills.find(branch, {
    where: "is_suppliers = 1 AND created_at >= ? AND paid_at IS NOT ''",
    params: [tellsSince()],
    order: 'created_at, id',
  });
  const entered = new Set<string>();
  return recent.flatMap((bill): Notice | [] => {
    const { id, name, billNumber = '', createdAt } = bill;
    const paper = paperOf(bill);
    if (!entered.has(paper)) {
      entered.add(paper);
      return [];
    }
    return {
      category: 'money',
      priority: 'warning',
      isTask: true,
      id: stableId('bill-entered-twice', id),
      relatedEntityId: id,
      subject: name,
      createdAt,
      title: 'Bill entered twice',
      message: fillText('{bill} was entered by two people: cancel one of the two.', {
        bill: joined(name, billNumber),
      }),
    };
  });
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
    return [
      ...(await enteredTwice(branch)),
      ...inBursts(due.map(reminderOf), (count) => fillText('{count} bills to pay', { count })),
    ].map(openingOne('/korvel/bills', 'bill'));
  },
};

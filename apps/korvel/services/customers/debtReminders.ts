import type { DebtPart } from '@/apps/korvel/offline/customers/debtPart';
import {
  inBursts,
  listingSeveral,
  type Notice,
  type NoticeSource,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { dueDatesToTell, dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { businessDateIn, dayText } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { debtorsOfPart, sumsBeside } from './customerDebts';
import { debtParts } from './debtParts';

/** Nothing was agreed on: it was to be paid when it was taken home or done, and the next day it is late. */
const NEXT_DAY = 1;

const remindersOf = (part: DebtPart): NoticeSource => ({
  for: part.reminds ?? part.for,
  domains: ['operations', 'credit'],
  isForReader: true,
  async list(branch, { utangOverdueDays }, rights) {
    const dueOn = dueDatesToTell([], [NEXT_DAY, ...utangOverdueDays]);
    const late = await debtorsOfPart(branch, part, {
      dueFrom: dueOn.sort()[0],
      dueUntil: businessDateIn(-1),
    });
    const ids = late.map(({ customerId }) => customerId);
    const figuresOf = await sumsBeside(branch, ids, rights);
    const notices = late.flatMap(({ customerId, customerName, amount, dueDate }): Notice[] =>
      dueDate && dueOn.includes(dueDate)
        ? [
            {
              id: stableId('debt', part.label, customerId, dueDate, businessDateIn(0)),
              category: 'money',
              priority: 'warning',
              title: 'Still to be paid',
              message: joined(
                part.label,
                fillText('{customer} owes {amount} since {date}.', {
                  customer: customerName,
                  amount: formatPeso(amount),
                  date: dayText(dueDate),
                }),
              ),
              relatedRoute: part.collectedAt(customerId, branch),
              relatedEntityId: customerId,
              createdAt: dueToday(),
              isTask: true,
              subject: customerName,
              figures: figuresOf(customerId),
            },
          ]
        : [],
    );
    return inBursts(notices, (count) => fillText('{count} customers have still to pay', { count })).map(
      listingSeveral(part.collectedAt('', branch)),
    );
  },
});

/** Reminds of what was taken home or done unpaid, each part for those who see it. */
export const debtReminders: readonly NoticeSource[] = debtParts
  .filter(({ hasReminders }) => !hasReminders)
  .map(remindersOf);

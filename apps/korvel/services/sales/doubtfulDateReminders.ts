import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { doubtfulDays } from './doubtfulDates';

export const doubtfulDateReminders: NoticeSource = {
  for: ['remittance.approve'],
  domains: ['transactions'],
  async list(branch) {
    const days = await doubtfulDays(branch);
    if (days.length === 0) return [];
    const amount = formatPeso(days.reduce((sum, { total }) => sum + total, 0));
    return [
      {
        id: stableId('doubtful-dates', branch.branchId, ...days.map(({ id }) => id)),
        category: 'sales',
        priority: 'warning',
        title: 'On which day was this sold?',
        message: fillText(
          '{amount} was sold while the clock of a device was wrong. Say the day, so that it counts there.',
          {
            amount,
          },
        ),
        relatedRoute: '/korvel/to-look-at',
        createdAt: dueToday(),
        isTask: true,
      },
    ];
  },
};

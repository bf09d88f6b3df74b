import { overdrawnMembers } from '@/apps/korvel/offline/fitness/entitlementRecords';
import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { fillText } from '@/platform/values/filledText';

/** Two doors that were apart have both taken somebody's last use: whoever sells the next pack hears of it. */
export const gymReminders: NoticeSource = {
  for: ['pos.use', 'membership.manage'],
  domains: ['operations'],
  async list(branch) {
    const people = await overdrawnMembers(branch);
    const [first] = people;
    if (!first) return [];
    return [
      {
        id: stableId('overdrawn-members', branch.branchId),
        category: 'sales',
        title:
          people.length === 1
            ? fillText('{name} came in more often than they had paid for', { name: first.name })
            : fillText('{count} members came in more often than they had paid for', { count: people.length }),
        message: 'Two doors let them in while they were apart. Renew what they have, and it is settled.',
        relatedRoute: '/korvel/operations',
        priority: 'warning',
        createdAt: dueToday(),
        details: { module: 'Members' },
        isTask: true,
      },
    ];
  },
};

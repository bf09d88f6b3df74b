import { overdrawnCards } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { fillText } from '@/platform/values/filledText';

/** Two tills that were apart have given out the same points: somebody hears of it. */
export const overdrawnReminders: NoticeSource = {
  for: ['membership.manage'],
  domains: ['customers', 'loyalty'],
  async list({ businessId }) {
    const cards = await overdrawnCards(businessId);
    const [first] = cards;
    if (!first) return [];
    return [
      {
        id: stableId('overdrawn-cards', businessId),
        category: 'sales',
        title:
          cards.length === 1
            ? fillText('{name} got rewards for more than was on the card', { name: first.customerName })
            : fillText('{count} customers got rewards for more than was on their cards', {
                count: cards.length,
              }),
        message:
          'What had earned them was brought back later, or two tills gave something out while they were apart.',
        relatedRoute: '/korvel/loyalty',
        priority: 'warning',
        createdAt: dueToday(),
        details: { module: 'Loyalty' },
        isTask: true,
      },
    ];
  },
};

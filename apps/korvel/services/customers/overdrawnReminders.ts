import { overdrawnCards } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { ReminderSource } from '@/apps/korvel/services/notifications/reminders';
import { fillText } from '@/platform/values/filledText';

/** Two tills that were apart have given out the same points: somebody hears of it. */
export const overdrawnReminders: ReminderSource = {
  for: ['membership.manage'],
  async list({ businessId }) {
    const cards = await overdrawnCards(businessId);
    const [first] = cards;
    if (!first) return [];
    return [
      {
        id: 'overdrawn-cards',
        title:
          cards.length === 1
            ? fillText('{name} got rewards for more than was on the card', { name: first.customerName })
            : fillText('{count} customers got rewards for more than was on their cards', {
                count: cards.length,
              }),
        message: 'Two tills gave something out while they were apart.',
        route: '/korvel/loyalty',
        tone: 'warning',
      },
    ];
  },
};

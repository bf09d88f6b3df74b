import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import type { Order } from '@/apps/korvel/offline/orders/records';
import type { Reminder } from '@/apps/korvel/services/notifications/reminder';
import type { ReminderSource } from '@/apps/korvel/services/notifications/reminders';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';

const MOST_SHOWN = 3;

function titleOf(name: string, day: string): string {
  const today = philippineBusinessDate();
  if (day < today) return fillText('{name}: was wanted before today', { name });
  return fillText(day === today ? '{name}: wanted today' : '{name}: wanted tomorrow', { name });
}

function reminderOf(order: Order): Reminder {
  const { details, standing } = readOrder(order);
  const { customerName = '', readyAt, eventDate = '', eventType, kitchenError } = details;
  const day = readyAt?.slice(0, 10) ?? eventDate;
  const isEvent = order.kind === 'catering';
  const isUntold = kitchenError !== undefined && order.sends.length === 0;
  return {
    id: `order:${order.id}`,
    title: titleOf(customerName, day),
    message: isUntold
      ? 'The kitchen was not told.'
      : isEvent
        ? (eventType ?? '')
        : standing.map(({ line }) => line.name).join(', '),
    route: isEvent ? `/korvel/catering?bookingId=${order.id}` : `/korvel/advance-orders?orderId=${order.id}`,
    tone: isUntold || day < philippineBusinessDate() ? 'danger' : 'warning',
  };
}

/** What customers come for until tomorrow, and what is late. */
export const orderReminders: ReminderSource = {
  for: ['pos.use'],
  async list(branch) {
    const wanted = await orders.find(branch, {
      where: "is_open = 1 AND kind IN ('advance', 'catering') AND due_at < ?",
      params: [businessDateIn(2)],
      order: 'due_at DESC',
      limit: MOST_SHOWN,
    });
    return wanted.reverse().map(reminderOf);
  },
};

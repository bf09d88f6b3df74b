import {
  inBursts,
  type NoticeSource,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';

/** A customer who hears nothing for so long calls. */
const PATIENT_DAYS = 7;
const TOLD_DAYS = 60;
const MOST = 60;

/** Work that was promised and isn't done. */
export const jobOrderReminders: NoticeSource = {
  for: [quotationRights.work],
  domains: ['operations'],
  async list(branch) {
    const late = tellsSince(PATIENT_DAYS);
    const found = await orders.find(branch, {
      where: "list = 'papers' AND job_at BETWEEN ? AND ?",
      params: [tellsSince(TOLD_DAYS), late],
      order: 'job_at DESC',
      limit: MOST,
    });
    const jobs = found.flatMap((order) => readOrder(order).paper?.jobs ?? []);
    return inBursts(
      jobs
        .filter(({ status, createdAt }) => ['scheduled', 'in_progress'].includes(status) && createdAt < late)
        .map(({ id, jobOrderNumber: job, customerName: customer = 'Customer', createdAt }) => ({
          ...{ id: stableId('job-order-delayed', id), category: 'sales', priority: 'urgent', isTask: true },
          title: 'Job Order delayed',
          message: fillText('{job} for {customer} has been open since {date}.', {
            ...{ job, customer, date: dayText(philippineBusinessDate(createdAt)) },
          }),
          relatedRoute: '/korvel/operations',
          relatedEntityId: id,
          createdAt: dueToday(createdAt),
          subject: customer,
        })),
      (count) => fillText('{count} job orders are late', { count }),
    );
  },
};

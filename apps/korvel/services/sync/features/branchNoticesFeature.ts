import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ToldFeature } from '@/apps/korvel/services/cloud/syncRegistry';
import { tasksAmong } from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { featureTime, MAX_FEATURE_ROWS } from './featureFormats';

/** Tells what the branch was told last, and what somebody has to do there. */
export async function branchNotices({ businessId, branchId }: BranchScope): Promise<ToldFeature> {
  const { items, rights } = await notificationService.listForOthers(businessId, branchId);
  const notices = items.filter(({ dismissed }) => !dismissed);
  return {
    title: 'Notifications',
    summary: 'What the branch was told last.',
    kpis: [
      { label: 'Unread', value: String(notices.filter(({ read }) => !read).length) },
      { label: 'Urgent', value: String(notices.filter(({ priority }) => priority === 'urgent').length) },
      { label: 'Latest notices', value: String(notices.length) },
    ],
    rows: notices.slice(0, MAX_FEATURE_ROWS).map(({ id, title, message, createdAt, priority }) => ({
      id,
      title,
      subtitle: message,
      value: '',
      meta: featureTime(createdAt),
      status: priority === 'urgent' ? 'Urgent' : '',
    })),
    reminders: tasksAmong(items)
      .slice(0, MAX_FEATURE_ROWS)
      .map(({ id, title, message, priority, relatedRoute, sentences, for: readBy }) => ({
        id,
        title,
        message,
        priority,
        relatedRoute,
        sentences,
        for: readBy,
      })),
    rights,
  };
}

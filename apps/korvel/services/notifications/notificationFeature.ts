import { registerFeatureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { featureTime, MAX_FEATURE_ROWS } from '@/apps/korvel/services/sync/features/featureFormats';
import { tasksAmong } from './notificationItem';
import { notificationService } from './notificationService';

// Comes with the bell, and not with the sync: notices bring every domain that gives any.
registerFeatureSnapshotBuilder('notifications', async ({ businessId, branchId }) => {
  const all = await notificationService.listForOthers(businessId, branchId);
  const notices = all.filter(({ dismissed }) => !dismissed);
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
    reminders: tasksAmong(all)
      .slice(0, MAX_FEATURE_ROWS)
      .map(({ id, title, message, priority, relatedRoute, sentences }) => ({
        id,
        title,
        message,
        priority,
        relatedRoute,
        sentences,
      })),
  };
});

import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { FeatureSnapshot, ToldFeature } from '@/apps/korvel/services/cloud/syncRegistry';
import { type NotificationItem, tasksAmong } from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { featureTime, MAX_FEATURE_ROWS } from './featureFormats';

/** More than anybody reads on a phone. What has to be done comes first. */
const MOST_TOLD = 100;

/** Tells what the branch was told last, and what somebody has to do there. Its figures are made for each reader: see `noticesAsRead`. */
export async function branchNotices({ businessId, branchId }: BranchScope): Promise<ToldFeature> {
  const { notices, rights } = await notificationService.listForOthers(businessId, branchId);
  const news = notices.filter(({ isTask }) => !isTask);
  return {
    title: 'Notifications',
    summary: 'What the branch was told last.',
    kpis: [],
    rows: [],
    notices: [...tasksAmong(notices), ...news].slice(0, MOST_TOLD),
    rights,
  };
}

/** The notices of a branch as their reader sees them. */
export const noticesAsRead = (
  items: readonly NotificationItem[],
  sourceUpdatedAt: string,
): FeatureSnapshot => ({
  featureKey: 'notifications',
  title: 'Notifications',
  summary: 'What the branch was told last.',
  kpis: [
    { label: 'Unread', value: String(items.filter(({ read }) => !read).length) },
    { label: 'Urgent', value: String(items.filter(({ priority }) => priority === 'urgent').length) },
    { label: 'Latest notices', value: String(items.length) },
  ],
  rows: items.slice(0, MAX_FEATURE_ROWS).map(({ id, title, message, createdAt, priority }) => ({
    id,
    title,
    subtitle: message,
    value: '',
    meta: featureTime(createdAt),
    status: priority === 'urgent' ? 'Urgent' : '',
  })),
  sourceUpdatedAt,
});

import { type Notice, type NoticeSource, tellsSince } from '@/apps/korvel/offline/notifications/notice';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { openCloud } from '@/platform/cloud/openCloud';
import { isCategory } from './notificationItem';

const MOST = 50;

interface Metadata {
  category?: unknown;
  priority?: unknown;
  relatedRoute?: string;
  relatedEntityId?: string;
}

/** Tells what happened where no device was, and the cloud alone can tell. */
export const cloudNotices: NoticeSource = {
  for: ['notifications.view', 'reports.view'],
  domains: ['notifications'],
  isRemote: true,
  async list({ businessId, branchId }) {
    const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
    if (!cloud) return [];
    const { data } = await cloud
      .from('korvel_notifications')
      .select('id, local_id, title, body, metadata, created_at, status')
      .eq('business_id', businessId)
      .eq('branch_id', branchId)
      .neq('status', 'archived')
      .gte('created_at', tellsSince())
      .order('created_at', { ascending: false })
      .limit(MOST)
      .throwOnError();
    return data.map((row): Notice => {
      const { category, priority, relatedRoute, relatedEntityId } = (row.metadata ?? {}) as Metadata;
      return {
        id: row.local_id || row.id,
        category: isCategory(category) ? category : 'sync',
        priority: priority === 'urgent' || priority === 'warning' ? priority : 'info',
        title: row.title,
        message: row.body ?? '',
        relatedRoute,
        relatedEntityId,
        createdAt: new Date(row.created_at).toISOString(),
        isRead: row.status !== 'unread',
      };
    });
  },
};

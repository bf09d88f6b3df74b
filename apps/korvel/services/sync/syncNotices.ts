import { type NoticeSource, stableId } from '@/apps/korvel/offline/notifications/notice';
import { dueToday } from '@/apps/korvel/offline/notifications/reminderSchedule';
import { allOutboxes } from '@/apps/korvel/offline/store/outbox';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { getOpenPasswordlessWorkspace } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { fillText } from '@/platform/values/filledText';

/** On most days everything is in the cloud within seconds. */
const HOUR_MS = 60 * 60 * 1000;
const MANY = 20;
/** The cloud's code for a missing right. */
const RIGHT_IS_MISSING = '42501';

export const syncNotices: NoticeSource = {
  for: ['notifications.view'],
  domains: [],
  async list({ businessId, branchId }) {
    if (!isCloudWorkspaceScope(businessId, branchId)) return [];
    const queues = await Promise.all(allOutboxes().map((outbox) => outbox.health()));
    // Somebody wrote it offline while their role was changed: nobody else knows of it.
    if (queues.some(({ lastError = '' }) => lastError.endsWith(RIGHT_IS_MISSING))) {
      return [
        {
          id: stableId('sync-refused', businessId, branchId),
          category: 'sync',
          priority: 'warning',
          title: 'Not sent: your role has changed',
          message:
            'This device has work that your role may not send any more. Ask the owner to allow it again, or to log in here.',
          createdAt: dueToday(),
          details: { module: 'Sync' },
          isOfDevice: true,
        },
      ];
    }
    // Nothing goes up before the shop has an account.
    if (await getOpenPasswordlessWorkspace()) return [];
    const count = queues.reduce((sum, { pendingCount }) => sum + pendingCount, 0);
    const oldest = queues.flatMap(({ oldestPendingAt }) => oldestPendingAt ?? []).sort()[0];
    if (!oldest || Date.now() - Date.parse(oldest) < HOUR_MS) return [];
    return [
      {
        id: stableId('sync-pending', businessId, branchId),
        category: 'sync',
        priority: count > MANY ? 'warning' : 'info',
        title: 'Pending sync',
        message:
          count === 1
            ? '1 local record waiting to sync when services are connected.'
            : fillText('{count} local records waiting to sync when services are connected.', { count }),
        relatedRoute: '/korvel/timeline',
        createdAt: dueToday(),
        details: { module: 'Sync' },
        isOfDevice: true,
      },
    ];
  },
};

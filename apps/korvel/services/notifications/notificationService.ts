import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

interface NotificationService {
  /** Drops the cached feed, so that the next read derives it afresh. */
  invalidate(): void;
  /** Absent: there is no feed, and Home has no card for it. */
  unreadCount?(branch: BranchScope): Promise<number>;
}

// Stand-in: there is no notification feed yet, so none is ever out of date.
export const notificationService: NotificationService = { invalidate() {} };

import { useEffect, useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { noticeDomains } from '@/apps/korvel/services/notifications/noticeSources';
import type { NotificationItem } from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { useAction } from '@/ui/useAction';

type Change = (item: NotificationItem) => NotificationItem;

/** The notices of the branch: as they were last seen at once, then as they are; and what can be done with them. */
export function useNotifications() {
  const role = useKorvelRole();
  const session = useVerifiedKorvelSession();
  const { businessId, branchId } = useBusinessWorkspace();
  const of = session ? { businessId, branchId, role } : undefined;
  const before = useLoaded({
    of,
    load: () => notificationService.readVisibleSnapshot(businessId, branchId, role),
  });
  const now = useLoaded({
    of,
    domains: noticeDomains,
    load: () => notificationService.listVisible(businessId, branchId, role),
  });
  const isSignedIn = session !== undefined;
  useEffect(() => {
    if (isSignedIn) void notificationService.exchangeMarks(businessId, branchId).catch(() => undefined);
  }, [isSignedIn, businessId, branchId]);

  // A press shows at once, and stays until the list has it.
  const [pressed, setPressed] = useState<{ on: unknown; change: Change }>();
  const known = now.value ?? (before.value && before.value.length > 0 ? before.value : undefined);
  const change = pressed?.on === known ? pressed?.change : undefined;
  const items = (change ? known?.map(change) : known)?.filter(({ dismissed }) => !dismissed);

  const { action, act } = useAction<'marking' | 'clearing'>(sayFailure('This was not saved.'));

  async function mark(next: Change, store: () => Promise<unknown>) {
    setPressed({ on: known, change: (item) => next(change ? change(item) : item) });
    await store().catch((error) => {
      setPressed(undefined);
      throw error;
    });
  }
  const markOne = (item: NotificationItem, to: Partial<NotificationItem>, store: () => Promise<unknown>) =>
    void mark((other) => (other.id === item.id ? { ...other, ...to } : other), store).catch(
      sayFailure('This was not saved.'),
    );

  return {
    items,
    isFailed: now.state === 'failed' && items === undefined,
    again: now.again,
    action,
    markRead: (item: NotificationItem) =>
      markOne(item, { read: true }, () => notificationService.markRead(item)),
    markUnread: (item: NotificationItem) =>
      markOne(item, { read: false }, () => notificationService.markUnread(item)),
    dismiss: (item: NotificationItem) =>
      markOne(item, { dismissed: true }, () => notificationService.dismiss(item)),
    markAllRead: () =>
      act('marking', () =>
        mark(
          (item) => ({ ...item, read: true }),
          () => notificationService.markAllRead({ businessId, branchId }, items ?? []),
        ),
      ),
    clearAll: () =>
      act('clearing', () =>
        mark(
          (item) => ({ ...item, dismissed: true }),
          () => notificationService.clearAll({ businessId, branchId }, items ?? []),
        ),
      ),
  };
}

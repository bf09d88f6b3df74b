import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import {
  mergeState,
  withItemMarks,
  withScopeMark,
} from '@/apps/korvel/offline/notifications/notificationMarks';
import {
  type NotificationStateCache,
  notificationMarks,
} from '@/apps/korvel/offline/notifications/notificationStores';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readers } from '@/apps/korvel/offline/sync/readers';
import type { FeatureSnapshot, ToldNotice } from '@/apps/korvel/services/cloud/syncRegistry';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { resolveRolePermissions } from '@/apps/korvel/services/session/rights/roleRights';
import { deviceName } from '@/platform/device/deviceName';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { deriveNotifications, noticeRights, tellOfNotices } from './noticeSources';
import { exchangeMarks } from './notificationCloud';
import { type NotificationItem, ROLE_NOTIFICATION_CATEGORIES, toNotificationItem } from './notificationItem';

interface NotificationSnapshot {
  version: 1;
  /** Who saw it, and by which rights: to others, something else may be shown. */
  rights: string;
  items: readonly NotificationItem[];
}

const PREFIX = 'korvel.notifications.snapshot.v1:';
const MOST_KEPT = 1000;

/** The first frame of the next opening. */
const snapshots = createJsonStoreFamily<NotificationSnapshot | null>({
  prefix: PREFIX,
  keyOf: (businessId, branchId, role) => `${PREFIX}${businessId}:${branchId}:${role}`,
  defaults: () => null,
  normalize: (stored) => {
    const snapshot = stored as Partial<NotificationSnapshot>;
    return snapshot.version === 1 && Array.isArray(snapshot.items)
      ? (snapshot as NotificationSnapshot)
      : null;
  },
  rebuildable: true,
});

const isVisible = ({ dismissed }: NotificationItem) => !dismissed;

async function rightsOf(businessId: string, branchId: string, role: KorvelRole): Promise<readonly string[]> {
  const [state, session] = await Promise.all([roleManagementService.getState(), getKorvelSession()]);
  const { atMost, businessVertical } = session ?? {};
  const scope = { businessId, branchId, atMost, businessVertical };
  return resolveRolePermissions(role, state, scope);
}

const readerBy = async (rights: readonly string[]): Promise<string> =>
  [(await getKorvelSession())?.userId, ...rights].join();

const ofWages: readonly string[] = readers.wages.read;

async function itemsFor(
  branch: BranchScope,
  role: KorvelRole,
  rights: readonly string[],
): Promise<NotificationItem[]> {
  const told = ROLE_NOTIFICATION_CATEGORIES[role];
  const notices = (await deriveNotifications(branch, rights)).filter(({ category }) =>
    told.includes(category),
  );
  // Read last: what somebody marks meanwhile counts.
  return mergeState(
    notices.map((notice) => toNotificationItem(notice, branch)),
    await notificationMarks.load(),
  );
}

async function list(businessId: string, branchId: string, role: KorvelRole): Promise<NotificationItem[]> {
  const rights = await rightsOf(businessId, branchId, role);
  const reader = await readerBy(rights);
  const items = await itemsFor({ businessId, branchId }, role, rights);
  const snapshot = { version: 1, rights: reader, items: items.slice(0, MOST_KEPT) } as const;
  void snapshots
    .of(businessId, branchId, role)
    .update((before) => (JSON.stringify(before) === JSON.stringify(snapshot) ? before : snapshot))
    .catch(() => undefined);
  return items;
}

async function mark(change: (cache: NotificationStateCache) => NotificationStateCache): Promise<void> {
  await notificationMarks.update(change);
  tellOfNotices();
}

async function markAll(
  { businessId, branchId }: BranchScope,
  shown: readonly NotificationItem[],
  dismissed: boolean,
): Promise<void> {
  const now = new Date().toISOString();
  const scope = {
    businessId,
    branchId,
    readBefore: now,
    updatedAt: now,
    ...(dismissed && { dismissedBefore: now }),
  };
  // A device whose clock is ahead has dated some of them later than now.
  const ahead = shown.filter(({ createdAt }) => createdAt > now);
  await mark((cache) => {
    const marked = withScopeMark(cache, scope);
    return ahead.length > 0 ? withItemMarks(marked, ahead, { read: true, dismissed }) : marked;
  });
  void exchangeMarks({ businessId, branchId }).catch(() => undefined);
}

/** Yesterday's "due today" says of when it is. */
function asTold(notice: ToldNotice, branch: BranchScope, lastToldAt: string): NotificationItem {
  const { message, sentences, isTask, toldAt = lastToldAt } = notice;
  const isOld = isTask && toldAt && philippineBusinessDate(toldAt) !== philippineBusinessDate();
  const asOf = isOld && fillText('As of {time}', { time: nearTimeText(toldAt) });
  return { ...toNotificationItem({ ...notice, message: joined(message, asOf) }, branch), sentences };
}

/** The notices of a branch: worked out from its records each time, with people's marks laid over them. */
export const notificationService = {
  /**
   * The notices that everybody may read who watches the branch: those of a manager, but for wages. A cashier's device has none of what its
   * cashier may not see, and `rights` says by which it knows the others. What was read or put aside here, others have not seen.
   */
  async listForOthers(
    businessId: string,
    branchId: string,
  ): Promise<{ notices: ToldNotice[]; rights: readonly string[] }> {
    const branch = { businessId, branchId };
    const reader = 'branch_sales_manager';
    const role = (await getKorvelSession())?.role ?? reader;
    const held = await rightsOf(businessId, branchId, role);
    const readable = await rightsOf(businessId, branchId, reader);
    const rights = readable.filter(
      (right) => noticeRights.has(right) && held.includes(right) && !ofWages.includes(right),
    );
    const deviceId = await getOrCreateDeviceId();
    const notices = (await deriveNotifications(branch, rights, { isWhole: true })).map(
      (notice): ToldNotice => {
        const { id, category, priority, title, message, relatedRoute, isTask, isOfDevice } = notice;
        const { createdAt, sentences } = toNotificationItem(notice, branch);
        return {
          id,
          category,
          priority,
          title,
          // "This device" is another one for its reader.
          message: isOfDevice ? joined(message, deviceName()) : message,
          relatedRoute,
          createdAt,
          isTask,
          for: notice.for,
          sentences,
          deviceId: isOfDevice ? deviceId : undefined,
        };
      },
    );
    return { notices, rights };
  },

  /**
   * The notices of a branch elsewhere, for whoever watches it: what its devices have told, and what people are paid, which each reader's own
   * rights open. What two devices have told alike is one.
   */
  async listFromAfar(
    { businessId, branchId }: BranchScope,
    role: KorvelRole,
    told: Pick<FeatureSnapshot, 'notices' | 'sourceUpdatedAt'> | undefined,
  ): Promise<NotificationItem[]> {
    const branch = { businessId, branchId };
    const rights = await rightsOf(businessId, branchId, role);
    const ofPay = await deriveNotifications(
      branch,
      rights.filter((right) => ofWages.includes(right)),
    );
    const items = [
      ...ofPay.map((notice) => toNotificationItem(notice, branch)),
      ...(told?.notices ?? []).map((notice) => asTold(notice, branch, told?.sourceUpdatedAt ?? '')),
    ];
    const known = new Map(items.map((item) => [`${item.id} ${item.message}`, item]));
    return mergeState([...known.values()], await notificationMarks.load())
      .filter(isVisible)
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt));
  },

  async listVisible(businessId: string, branchId: string, role: KorvelRole): Promise<NotificationItem[]> {
    return (await list(businessId, branchId, role)).filter(isVisible);
  },

  /** Answers the notices as they were last seen: nothing is worked out. */
  async readVisibleSnapshot(
    businessId: string,
    branchId: string,
    role: KorvelRole,
  ): Promise<NotificationItem[]> {
    const [snapshot, marks, rights] = await Promise.all([
      snapshots.of(businessId, branchId, role).load(),
      notificationMarks.load(),
      rightsOf(businessId, branchId, role),
    ]);
    return snapshot?.rights === (await readerBy(rights))
      ? mergeState(snapshot.items, marks).filter(isVisible)
      : [];
  },

  markRead: (item: NotificationItem) => mark((cache) => withItemMarks(cache, [item], { read: true })),
  /** Marks what stood in a list that somebody has looked at. What else the branch was told, they have yet to see. */
  async markSeen(items: readonly NotificationItem[]): Promise<void> {
    const unread = items.filter(({ read }) => !read);
    if (unread.length > 0) await mark((cache) => withItemMarks(cache, unread, { read: true }));
  },
  markUnread: (item: NotificationItem) => mark((cache) => withItemMarks(cache, [item], { read: false })),
  dismiss: (item: NotificationItem) =>
    mark((cache) => withItemMarks(cache, [item], { read: true, dismissed: true })),

  markAllRead: (branch: BranchScope, shown: readonly NotificationItem[]) => markAll(branch, shown, false),
  /** Puts aside what is shown. Later news is told again, also of the same bill. */
  clearAll: (branch: BranchScope, shown: readonly NotificationItem[]) => markAll(branch, shown, true),

  /** Exchanges marks with the user's other devices. */
  async exchangeMarks(businessId: string, branchId: string): Promise<void> {
    const before = await notificationMarks.load();
    await exchangeMarks({ businessId, branchId });
    if ((await notificationMarks.load()) !== before) tellOfNotices();
  },
};

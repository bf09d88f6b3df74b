import type {
  Notice,
  NotificationCategory,
  NotificationDetails,
} from '@/apps/korvel/offline/notifications/notice';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import { writtenAs } from '@/platform/values/businessDate';
import { fillText, partsOfText } from '@/platform/values/filledText';
import { clockText } from '@/platform/values/timeTexts';

type Parts = NonNullable<ReturnType<typeof partsOfText>>;

/** One entry of the feed. */
export interface NotificationItem extends Omit<Notice, 'details'>, BranchScope {
  details: NotificationDetails;
  read: boolean;
  dismissed: boolean;
  /** The parts of its sentences: a feed that was stored is drawn in the reader's language as well. */
  sentences: readonly Parts[];
}

const MODULES: Readonly<Record<NotificationCategory, string>> = {
  inventory: 'Inventory',
  sales: 'Sales',
  money: 'Payment',
  purchase_orders: 'Purchase Orders',
  employees: 'Employees',
  reports: 'Reports',
  backup: 'Backup',
  sync: 'Sync',
  security: 'Security',
};
export const isCategory = (value: unknown): value is NotificationCategory =>
  Object.hasOwn(MODULES, String(value));

const EVERYTHING = Object.keys(MODULES) as NotificationCategory[];

/** The kinds of notices that each role is told, among those that its rights let it see. */
export const ROLE_NOTIFICATION_CATEGORIES: Readonly<Record<KorvelRole, readonly NotificationCategory[]>> = {
  owner: EVERYTHING,
  owner_monitor: EVERYTHING,
  branch_sales_manager: EVERYTHING,
  super_admin: EVERYTHING,
  cashier: ['sales', 'inventory', 'sync'],
  customer_service: ['sales', 'sync'],
  vertical_operator: ['sales', 'employees', 'sync'],
  schedule_supervisor: ['sales', 'employees', 'sync'],
};

const dateText = writtenAs({ month: 'short', day: '2-digit', year: 'numeric' });

/** The sentences that a notice's texts are made of, none of them twice: they go to the cloud with every change of the list. */
const sentencesOf = (texts: readonly string[]): Parts[] =>
  [...new Set(texts.flatMap((text) => [text, ...text.split(' · ')]))].flatMap((text) => {
    const parts = partsOfText(text);
    return parts ? [parts] : [];
  });

/**
 * Fills in a notice's texts again before they are drawn: so many others may have been said meanwhile that
 * their Filipino is forgotten.
 */
export function sayAgain({ sentences }: Pick<NotificationItem, 'sentences'>): void {
  for (const [template, values] of sentences) fillText(template, values);
}

export function toNotificationItem(notice: Notice, branch: BranchScope): NotificationItem {
  const { details = {}, title, message } = notice;
  const at = new Date(Number.isNaN(Date.parse(notice.createdAt)) ? 0 : notice.createdAt);
  const { user, previousValue = '', newValue = '', module = MODULES[notice.category] } = details;
  return {
    ...notice,
    businessId: branch.businessId,
    branchId: branch.branchId,
    createdAt: at.toISOString(),
    read: notice.isRead ?? false,
    dismissed: false,
    details: {
      // An id says nothing to anybody.
      user: user && !isCloudUuid(user) ? user : '',
      branch: details.branch ?? '',
      module,
      previousValue,
      newValue,
      date: dateText(at),
      time: clockText(at),
    },
    sentences: sentencesOf([title, message, previousValue, newValue]),
  };
}

export type NotificationFilter = 'all' | 'unread' | 'urgent' | 'sync' | 'remittance' | NotificationCategory;

export function filterNotifications(
  items: readonly NotificationItem[],
  key: NotificationFilter | (string & {}),
): readonly NotificationItem[] {
  if (key === 'all') return items;
  return items.filter(({ read, priority, category, title, message, relatedRoute, details }) => {
    if (key === 'unread') return !read;
    if (key === 'urgent') return priority === 'urgent';
    if (key === 'sync') return category === 'sync' || category === 'backup';
    if (key !== 'remittance') return category === key;
    return /remittance/i.test([title, message, relatedRoute, details.module].join(' '));
  });
}

const URGENCY: ReadonlyArray<NotificationItem['priority']> = ['urgent', 'warning', 'info'];

export const byUrgency = (
  a: Pick<NotificationItem, 'priority'>,
  b: Pick<NotificationItem, 'priority'>,
): number => URGENCY.indexOf(a.priority) - URGENCY.indexOf(b.priority);

/** Picks the notices about which somebody has to do something, urgent things first. */
export const tasksAmong = <N extends Pick<Notice, 'isTask' | 'priority' | 'category'>>(
  items: readonly N[],
): N[] =>
  items
    .filter(({ isTask }) => isTask)
    // When two are equally urgent, what somebody did without being allowed to comes first.
    .sort((a, b) => byUrgency(a, b) || Number(b.category === 'security') - Number(a.category === 'security'));

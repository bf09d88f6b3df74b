import type { AttendanceDay } from '@/apps/korvel/offline/attendance/types';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import { createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { ActivityEvent } from '@/apps/korvel/services/activity/activityEvent';
import type { NotificationItem } from '@/apps/korvel/services/notifications/notificationItem';

export interface TodaySales {
  /** Less what was paid back today. Absent for whoever counts a drawer blind. */
  total?: number;
  count: number;
  /** The device's clock may be wrong: what was sold just now lies on another day. */
  isDateDoubtful?: boolean;
  refunds: number;
  byMethod: Partial<Record<PaymentMethodKey, number>>;
}

export interface PersonHere extends Pick<AttendanceDay, 'employeeId' | 'employeeName' | 'timeIn'> {
  /** When the shift began. */
  since: number;
  /** This person is signed in here. */
  isSelf: boolean;
}

export interface OrderToCome {
  id: string;
  customer?: string;
  number?: string;
  balance: number;
  status: string;
}

/**
 * The figures on Home. A part that somebody may not see, or that could not be read, is missing: it is no
 * zero.
 */
export interface HomeFigures {
  /** The business day that they are of. */
  day: string;
  sales?: TodaySales;
  /** Before the first sale Home is about that one. */
  hasSold?: boolean;
  /** In which ways customers paid within a week: today's sales are divided among them from the morning on. */
  waysPaid?: readonly PaymentMethodKey[];
  /** On a new device it may still be on its way. */
  cash?: { total: number; count: number; drawers?: number } | 'coming';
  stock?: { low: number; out: number; uncounted: number };
  clockedIn?: readonly PersonHere[];
  /** The next ones. */
  orders?: readonly OrderToCome[];
  /** The sums of all open orders. */
  orderSums?: { deposits: number; balance: number };
  /** Things that somebody has to do soon. */
  reminders?: readonly NotificationItem[];
  unread?: number;
  activity?: readonly ActivityEvent[];
  /** No account would bring the business back if this device were lost. */
  isOnlyHere?: boolean;
  /** The owner's email, where the account has yet to reach the cloud. */
  setupEmail?: string;
}

/** Home's first picture of a business that was opened here a moment ago: nothing has to be read to know that it is empty. */
export const newHome: { figures?: HomeFigures } = {};

/** Which rights show which part; any one is enough. */
export const partRights = {
  sales: ['pos.use', 'transactions.view', 'reports.view'],
  cash: ['cash.view_actual'],
  stock: ['inventory.manage', 'stock_count.manage'],
  clockedIn: ['attendance.view'],
  orders: ['pos.use'],
  activity: ['reports.view'],
} satisfies Partial<Record<keyof HomeFigures, readonly PermissionKey[]>>;

export const maySee = (part: keyof typeof partRights, rights: readonly string[]): boolean =>
  partRights[part].some((right) => rights.includes(right));

/** The first frame of the next opening. A role never sees that of another. */
export const homeSnapshots = createJsonStoreFamily<HomeFigures | null>({
  prefix: 'korvel.home.v1:',
  keyOf: (businessId, branchId, viewer) => `korvel.home.v1:${businessId}:${branchId}:${viewer}`,
  defaults: () => null,
  rebuildable: true,
});

/**
 * Drops yesterday's sales and staff, which are not today's; what lies in the drawer and on the shelves still
 * counts.
 */
export const withoutYesterday = (figures: HomeFigures, today: string): HomeFigures =>
  figures.day === today ? figures : { ...figures, sales: undefined, clockedIn: undefined };

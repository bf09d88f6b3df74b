import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { isOnPhilippineBusinessDate, philippineBusinessDate } from '@/platform/values/businessDate';
import { asPlainText } from '@/platform/values/csvText';
import { shortId } from './auditLog';
import { type LoginActivityEntry, type LoginStatus, loginLog } from './auditStores';
import { mutationAuditService } from './mutationAuditService';

export type LoginActivity = Pick<
  LoginActivityEntry,
  'email' | 'name' | 'role' | 'businessId' | 'branchId' | 'status' | 'isAccessChange' | 'message'
> & { timestamp?: string };

export interface LoginActivityFilters {
  /** The beginning of the UTC time: "2026-03-02", or "2026-03" for the month. */
  date?: string;
  /** Business days. */
  from?: string;
  until?: string;
  role?: KorvelRole | 'all';
  /** Leaves out what others did on this device in a business of theirs. */
  businessId?: string;
  branchId?: string;
  /** Any part of the e-mail address or name. */
  user?: string;
  status?: LoginStatus | 'all';
}

const holds = (text: string | undefined, part: string | undefined) =>
  !part || (text ?? '').toLowerCase().includes(part.toLowerCase());

const isAny = (wanted: string | undefined) => !wanted || wanted === 'all';

function passes(entry: LoginActivityEntry, filters: LoginActivityFilters) {
  const { date, from, until, role, businessId, branchId, user, status } = filters;
  const day = philippineBusinessDate(entry.timestamp);
  return (
    // Which roles somebody has tried there is no news of the shop.
    !isPractice(entry.businessId ?? '') &&
    (!businessId || !entry.businessId || entry.businessId === businessId) &&
    (!date || isOnPhilippineBusinessDate(entry.timestamp, date)) &&
    (!from || day >= from) &&
    (!until || day <= until) &&
    (isAny(role) || entry.role === role) &&
    (isAny(status) || entry.status === status) &&
    holds(entry.branchId, branchId) &&
    (holds(entry.email, user) || holds(entry.name, user))
  );
}

const COLUMNS = ['timestamp', 'email', 'role', 'businessId', 'branchId', 'status', 'device', 'message'];

/** One row of an export, whatever its format. */
const loginActivityCells = (entry: LoginActivityEntry): string[] => [
  entry.timestamp,
  entry.email ?? '',
  entry.role ?? '',
  entry.businessId ?? '',
  entry.branchId ?? '',
  entry.status,
  entry.deviceLabel,
  entry.message ?? '',
];

const cell = (text: string) => `"${asPlainText(text).replaceAll('"', '""')}"`;

export const isRefused = ({ status }: Pick<LoginActivityEntry, 'status'>) =>
  status === 'failed' || status === 'blocked';

export const whoLoggedIn = ({ email, name }: Pick<LoginActivityEntry, 'email' | 'name'>) =>
  email || name || 'Unknown user';

/** The owner reads of it on any device. Before anybody has signed in, it belongs to no branch. */
async function tellOfFailure(entry: LoginActivityEntry) {
  const { id, businessId, branchId, email, name, role, message } = entry;
  if (!isRefused(entry) || !businessId || !branchId) return;
  await mutationAuditService.record({
    id: `login:${id}`,
    eventType: 'login_failed',
    module: 'Security',
    action: 'login_failed',
    summary: 'Login failed',
    about: message,
    businessId,
    branchId,
    entityType: 'login',
    entityId: id,
    actor: { email, name, role },
    source: 'local_offline',
  });
}

/** Who signed in and out on this device, and whose access changed. */
export const loginActivityService = {
  async record(activity: LoginActivity): Promise<LoginActivityEntry> {
    const entry = await loginLog.add({
      ...activity,
      id: shortId('login'),
      timestamp: activity.timestamp ?? new Date().toISOString(),
      email: activity.email?.trim().toLowerCase(),
      deviceLabel: 'This device',
      syncStatus: 'pending',
      exportReadyForGoogleDrive: true,
    });
    await tellOfFailure(entry);
    return entry;
  },

  /** Newest first; a filter that is not given lets everything pass. */
  async list(filters: LoginActivityFilters = {}): Promise<LoginActivityEntry[]> {
    return (await loginLog.list()).filter((entry) => passes(entry, filters));
  },

  toCsv(entries: readonly LoginActivityEntry[]): string {
    const rows = entries.map((entry) => loginActivityCells(entry).map((text) => text.replaceAll('\n', ' ')));
    return [COLUMNS, ...rows].map((row) => row.map(cell).join(',')).join('\n');
  },
};

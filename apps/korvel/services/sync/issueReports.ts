import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { isConnectionLost } from '@/apps/korvel/offline/store/uploadFailures';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { type OperationalOutbox, OUTBOX_ORDER } from '@/apps/korvel/services/cloud/syncRegistry';
import { getCurrentAuthSession } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import {
  createErrorReferenceId,
  type UserFacingErrorKind,
} from '@/apps/korvel/services/support/userFacingErrors';
import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { newUuid } from '@/platform/values/newUuid';
import { withinTime } from '@/platform/values/withinTime';

/** Says where the failure was met. */
export interface IssueReportContext {
  route?: string;
  role?: KorvelRole;
  businessId?: string;
  branchId?: string;
}

export interface IssueReportInput extends IssueReportContext {
  kind: UserFacingErrorKind;
  title: string;
  message: string;
  sanitizedError: string;
  stack?: string;
  errorReferenceId?: string;
}

export interface IssueReport extends IssueReportInput {
  id: string;
  timestamp: string;
  appVersion: string;
  platform: 'android' | 'web';
  /** Null while unknown. */
  online: boolean | null;
  status: 'pending' | 'synced';
  /**
   * The id of its ticket in the cloud: a report that is sent again, after an answer that got lost, makes no
   * second one.
   */
  ticketId?: string;
  supportTicketId?: string;
}

const reports = createJsonStore<readonly IssueReport[]>({
  key: 'korvel.issueReports.v1',
  owner: 'installation',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

const longestWaitMs = 10_000;
const urgentKinds: readonly UserFacingErrorKind[] = ['SYSTEM_ISSUE', 'HARDWARE_ISSUE'];

const ticketMessage = ({ message, errorReferenceId, id, route = '', sanitizedError }: IssueReport) =>
  [
    message,
    '',
    `Reference: ${errorReferenceId || id}`,
    `Route: ${route}`,
    `Technical details: ${sanitizedError}`,
  ].join('\n');

async function insert(table: string, row: Record<string, unknown>) {
  const cloud = await requireCloud();
  const { error } = await cloud.from(table).insert(row);
  const isThereAlready = error?.code === '23505';
  if (error && !isThereAlready) throw error;
}

async function send(report: IssueReport, user: { id: string; email?: string }) {
  const { ticketId = newUuid() } = report;
  await insert('korvel_support_tickets', {
    id: ticketId,
    business_id: report.businessId || null,
    branch_id: report.branchId || null,
    owner_auth_user_id: user.id,
    customer_email: user.email || null,
    subject: report.title,
    category: report.kind.toLowerCase(),
    priority: urgentKinds.includes(report.kind) ? 'high' : 'normal',
    status: 'waiting_support',
    source: 'in_app',
  });
  await insert('korvel_support_messages', {
    id: ticketId,
    ticket_id: ticketId,
    sender_user_id: user.id,
    sender_role: 'customer',
    message: ticketMessage(report),
  });
  await reports.update((saved) =>
    saved.map((other) =>
      other.id === report.id && other.timestamp === report.timestamp
        ? { ...other, status: 'synced', supportTicketId: ticketId }
        : other,
    ),
  );
}

async function sendWaiting() {
  const waiting = (await reports.latest()).filter(({ status }) => status === 'pending');
  const user = waiting.length > 0 ? (await getCurrentAuthSession())?.user : undefined;
  if (!user) return;
  for (const report of waiting) {
    try {
      await send(report, user);
    } catch (error) {
      // A report that is refused holds up no other.
      if (isConnectionLost(error)) return;
    }
  }
}

/** Opens a support ticket for every report that has none yet, as far as the cloud can be reached. Never fails. */
export async function sendWaitingIssueReports(): Promise<void> {
  if (peekDeviceOnline() === false) return;
  await keyValueStore.withLock('korvel.issueReports.upload', sendWaiting).catch(() => undefined);
}

/** Fails only when the device cannot keep the report. One that cannot be sent now waits for the next occasion. */
export async function saveIssueReport(input: IssueReportInput): Promise<IssueReport> {
  const report: IssueReport = {
    ...input,
    id: input.errorReferenceId || createErrorReferenceId(),
    timestamp: new Date().toISOString(),
    appVersion: 'Korvel Retail Edition V1',
    platform: webPage ? 'web' : 'android',
    online: peekDeviceOnline(),
    status: 'pending',
    ticketId: newUuid(),
  };
  await reports.update((saved) => [report, ...saved]);
  await withinTime(sendWaitingIssueReports(), longestWaitMs, 'The cloud is slow.').catch(() => undefined);
  return (await listIssueReports()).find(({ ticketId }) => ticketId === report.ticketId) ?? report;
}

/** Sends with every pass what was saved while nobody was signed in or the cloud was out of reach. */
export const issueReportOutbox: OperationalOutbox = {
  name: 'issue-reports',
  order: OUTBOX_ORDER.monitoring,
  // Reports are no work of the business, whose state the count shows.
  health: async () => ({ pendingCount: 0 }),
  async upload() {
    await sendWaitingIssueReports();
    return undefined;
  },
};

/** The newest first. */
export async function listIssueReports(): Promise<readonly IssueReport[]> {
  return reports.load().catch(() => []);
}

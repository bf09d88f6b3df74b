import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { createErrorReferenceId, type UserFacingErrorKind } from './userFacingErrors';

/** Where the failure was met. */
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
  platform: string;
  online: boolean | null;
  status: 'pending' | 'synced';
  supportTicketId?: string;
}

const reports = createJsonStore<readonly IssueReport[]>({
  key: 'korvel.issueReports.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
});

export async function saveIssueReport(input: IssueReportInput): Promise<IssueReport> {
  const report: IssueReport = {
    ...input,
    id: input.errorReferenceId || createErrorReferenceId(),
    timestamp: new Date().toISOString(),
    appVersion: 'Korvel Retail Edition V1',
    platform: 'android',
    online: null,
    status: 'pending',
  };
  await reports.update((saved) => [report, ...saved]);
  return report;
}

export async function listIssueReports(): Promise<readonly IssueReport[]> {
  return reports.load().catch(() => []);
}

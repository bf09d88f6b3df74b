import {
  type LoginActivityEntry,
  loginActivityCells,
  loginActivityService,
} from '@/apps/korvel/services/audit/loginActivityService';
import { exportCsvText, exportRowsPdf } from '@/apps/korvel/services/printing/tableExports';

const columns = ['Timestamp', 'Email', 'Role', 'Business', 'Branch', 'Status', 'Device', 'Message'];

const formats = {
  csv: {
    ready: 'CSV ready for download, sharing, or Google Drive.',
    failed: 'Could not export CSV',
    save: (fileName: string, entries: readonly LoginActivityEntry[]) =>
      exportCsvText(fileName, loginActivityService.toCsv(entries)),
  },
  pdf: {
    ready: 'PDF ready for download or sharing.',
    failed: 'Could not export PDF',
    save: (fileName: string, entries: readonly LoginActivityEntry[]) =>
      exportRowsPdf(fileName, 'Zandoro Login Activity', columns, entries.map(loginActivityCells)),
  },
};

export type LoginActivityFormat = keyof typeof formats;

/** Answers what to tell about it. The date is the one that the entries were filtered by. */
export async function exportLoginActivity(
  format: LoginActivityFormat,
  entries: readonly LoginActivityEntry[],
  date: string,
): Promise<string> {
  const { ready, failed, save } = formats[format];
  try {
    await save(`ortano-login-activity-${date || new Date().toISOString().slice(0, 10)}`, entries);
    return ready;
  } catch (error) {
    return error instanceof Error && error.message ? `${failed}: ${error.message}` : `${failed}.`;
  }
}

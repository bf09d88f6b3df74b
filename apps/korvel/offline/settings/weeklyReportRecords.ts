import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';

export type WeeklyReportPart =
  'sales' | 'remittances' | 'expensesAndBills' | 'transactions' | 'inventory' | 'customers' | 'employees';

/** When and to whom the week of a branch goes by e-mail. Its id is the branch's. */
export interface WeeklyReport extends BusinessRecord {
  branchId: string;
  enabled: boolean;
  recipientEmail: string;
  /** 0 is Sunday, in Manila. */
  dayOfWeek: number;
  /** The report is sent from this hour on. */
  hour: number;
  /** The parts that are left out. A part that is not named is in the report. */
  include?: Partial<Record<WeeklyReportPart, boolean>>;
}

export const weeklyReports = declareRecords<WeeklyReport>({
  name: 'weekly_reports',
  domains: ['settings'],
  survivesReset: true,
  access: {
    dataset: 'weekly_reports',
    read: ['settings.manage'],
    add: ['settings.manage'],
    change: ['settings.manage'],
    remove: [],
  },
  cloud: wholeRecord({ table: 'korvel_weekly_reports', order: 20 }),
});

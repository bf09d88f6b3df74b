import type { Period } from '@/apps/korvel/offline/figures/figures';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { LiveReports } from '@/apps/korvel/services/reports/liveReports';
import type { ReportTable } from '@/apps/korvel/services/reports/reportTables';

export const REPORT_TABS = [
  { key: 'overview', label: 'Overview' },
  { key: 'sales', label: 'Sales' },
  { key: 'inventory', label: 'Products' },
  { key: 'customers', label: 'Customers' },
  { key: 'payments', label: 'Payments' },
  { key: 'expenses', label: 'Expenses' },
  { key: 'payroll', label: 'Employees' },
] as const;

export type ReportTabKey = (typeof REPORT_TABS)[number]['key'];

/** The props of every tab. */
export interface ReportTabProps {
  branch: BranchScope;
  period: Period;
  report: LiveReports;
  /** Shows what a figure is made of; of other days than the period where they are given. */
  onOpen: <R extends { id: string }>(table: ReportTable<R>, of?: Period) => void;
  onTab: (tab: ReportTabKey) => void;
}

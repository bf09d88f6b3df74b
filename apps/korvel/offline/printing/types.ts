import type { BusinessRecord, Item } from '@/apps/korvel/offline/store/businessRecord';

export type PaperType =
  | 'quotation'
  | 'job_order'
  | 'statement'
  /** The receipt of payments on a receivable. */
  | 'accounts_receivable'
  | 'transaction_history';

/** What became of a paper. */
export interface PaperEvent extends Item {
  kind: 'emailed' | 'uploaded' | 'acknowledged' | 'cancelled';
  details: Readonly<Record<string, unknown>>;
}

/** A paper as it was made: all that stands on it, so that any device prints the same one, years later. */
export interface BusinessDocument extends BusinessRecord {
  branchId: string;
  type: PaperType;
  /** The record that it was made from. */
  sourceId: string;
  customerId?: string;
  customerName: string;
  number: string;
  /** Other papers may have the same: a file lies in a folder named by the paper's id. */
  filename: string;
  /** "YYYY-MM-DD" */
  date: string;
  amount: number;
  /** Absent: the branch had none, and the paper has the words of then. */
  templateId?: string;
  /**
   * The content of the paper, by type: see `services/quotations/papers`. It has neither costs nor notes of
   * the staff.
   */
  snapshot: Readonly<Record<string, unknown>>;
  createdAt: string;
  createdBy: string;
  events: PaperEvent[];
}

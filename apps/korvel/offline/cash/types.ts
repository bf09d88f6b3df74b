import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { Sender } from '@/apps/korvel/offline/store/branchOwned';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';

/**
 * Names the till that opens next, where cash is entered for it. Its shift waits, and has the till's own name once one has taken it
 * over. What is put in and paid out meanwhile names the shift in place of a till, and so goes with it.
 */
export const NEXT_TILL = 'next';

/** The drawer of one till from its opening to its hand-over. What is in it, the records of its cash say. */
export interface CashShift extends BusinessRecord {
  branchId: string;
  /** Empty: an earlier version wrote down a float for no till. */
  posUnitId: string;
  /** Entered for the next till to open. 'later': others were known to be open, and it is for none of these. */
  meantFor?: 'next' | 'later';
  /** Cash that somebody carries, such as utang that an owner's phone has collected. Whoever sells there has a till. */
  isPurse?: boolean;
  /** The shift whose float this till took over, as its own device remembers it: another one may have been first. */
  tookOver?: string;
  /** "YYYY-MM-DD" in the Philippines. */
  date: string;
  openingBalance: number;
  openedAt: string;
  cashierName?: string;
  userId?: string;
  deviceId?: string;
  status: 'open' | 'remitted';
  /** Which hand-over closed it. */
  remittanceId?: string;
  remittedAt?: string;
}

/** The cash of one till, or of a whole branch, that was not handed over yet. Worked out anew whenever it is asked for. */
export interface CashDrawer {
  businessId: string;
  branchId: string;
  /** Absent: every till of the branch. */
  posUnitId?: string;
  /** The id of the open shift. */
  shiftId?: string;
  cashierName?: string;
  openedAt?: string;
  openingBalance: number;
  /** Less what was paid back. */
  cashSales: number;
  /** Cash paid back for sales, these or earlier ones. */
  cashRefunds: number;
  cashIns: number;
  cashOuts: number;
  expectedCash: number;
  /** Sales that were paid in cash. */
  transactionCount: number;
}

/** Money that left or came in outside of sales. */
interface CashMovement extends BusinessRecord {
  branchId: string;
  posUnitId?: string;
  shiftId?: string;
  sourceId?: string;
  label: string;
  paymentMethod: PaymentMethodKey;
  amount: number;
  notes?: string;
  createdBy?: string;
  createdAt: string;
  sentBy?: Sender;
}

export interface DrawerDeduction extends CashMovement {
  sourceType: 'expense' | 'bill' | 'purchase_order' | 'other';
  /** Absent: yes. */
  affectsCashDrawer?: boolean;
}

export interface DrawerCollection extends CashMovement {
  sourceType: 'other' | 'credit_payment' | 'membership';
}

export type RemittanceStatus =
  | 'draft'
  | 'submitted_for_review'
  | 'needs_review'
  | 'completed'
  | 'pending_owner_approval'
  | 'needs_correction'
  | 'approved'
  | 'rejected'
  | 'voided_duplicate';

export type RemittanceReviewDecision =
  'approve_no_deduction' | 'approve_payroll_deduction' | 'disapprove_no_remittance';

export interface RemittanceShift {
  shiftId?: string;
  branchName?: string;
  posUnitId?: string;
  cashierId?: string;
  cashierName?: string;
  startedAt?: string;
  transactionCount?: number;
  /** Of a count that was kept. Later the receipts say it. */
  paidBack?: number;
  expectedCash?: number;
  expectedNonCash?: number;
  drawerDeductions?: DrawerDeduction[];
}

export interface RemittancePaymentLine {
  method: PaymentMethodKey;
  expectedAmount: number;
  submittedAmount: number;
  difference: number;
}

export interface RemittanceRecipient {
  destination: 'owner' | 'office' | 'bank' | 'safe_vault' | 'other';
  recipientName: string;
  location: string;
  referenceNumber?: string;
}

export interface RemittanceVarianceItem {
  id: string;
  type:
    | 'expense'
    | 'bill'
    | 'employee_cash_advance'
    | 'customer_utang'
    | 'payment_method_correction'
    | 'unresolved_shortage'
    | 'unresolved_overage';
  amount: number;
  title: string;
  entityName?: string;
  referenceNumber?: string;
  occurredOn?: string;
  notes?: string;
  details?: { employeeId?: string; customerId?: string; location?: string };
  linkedLedgerType?: 'expense' | 'bill' | 'employee_cash_advance' | 'customer_utang';
  linkedLedgerId?: string;
  postingStatus: 'pending' | 'posted' | 'rejected';
  createdAt: string;
}

export interface CoveredTransactionSnapshot {
  transactionId: string;
  transactionNumber: string;
  receiptNumber: string;
  createdAt: string;
  customerName?: string;
  posUnitId?: string;
  shiftId?: string;
  transactionKind?: string;
  /**
   * The cash without what was paid back of it from this drawer. Below zero: its cash was handed over before.
   */
  cashAmount: number;
  refunds?: Array<{ id: string; amount: number }>;
  transactionTotal: number;
  sourceNumber?: string;
}

/** The cash that a hand-over took out of account: each receipt, expense and float is counted by one. */
export interface RemittedCash {
  coveredTransactions: CoveredTransactionSnapshot[];
  deductions: DrawerDeduction[];
  collections?: DrawerCollection[];
}

/** A shop that hands over for the first time after a year has more receipts than one record can carry to the cloud. */
export interface RemittancePart extends BusinessRecord, RemittedCash {
  branchId: string;
  remittanceId: string;
}

/** A cashier's hand-over of the cash of a shift, and what the owner said to it. */
export interface Remittance extends BusinessRecord, RemittedCash {
  branchId: string;
  businessDate: string;
  shift: RemittanceShift;
  paymentBreakdown: RemittancePaymentLine[];
  openingFloats?: Array<{ shiftId: string; amount: number }>;
  /**
   * The records that hold the rest of its receipts, expenses and cash in. Nothing else counts as part of it.
   */
  partIds?: string[];
  coveredTransactionCashTotal: number;
  openingFloat: number;
  verifiedCashIns: number;
  verifiedCashOuts: number;
  expectedCash: number;
  countedCash?: number;
  /** What a cashier who counts blind had counted before they were told that it doesn't match. */
  firstCounted?: number;
  actualRemittance?: number;
  /** Below zero: cash is missing. */
  difference: number;
  status: RemittanceStatus;
  recipient?: RemittanceRecipient;
  remittedAt?: string;
  overallReason?: string;
  varianceItems: RemittanceVarianceItem[];
  notes?: string;
  createdAt: string;
  createdBy?: string;
  createdByName?: string;
  /** The device on which a count was kept for later. */
  countedOn?: string;
  sentBy?: Sender;
  submitterRole?: KorvelRole;
  submittedAt?: string;
  approvedAt?: string;
  approvedBy?: string;
  rejectedAt?: string;
  rejectedBy?: string;
  rejectionReason?: string;
  reviewDecision?: RemittanceReviewDecision;
  payrollDeductionScheduleId?: string;
  payrollDeductionEmployeeId?: string;
  payrollDeductionDescription?: string;
  payrollDeductionPaymentStatus?: 'pending' | 'paid';
  payrollDeductionPayrollRecordId?: string;
  payrollDeductionPaidAt?: string;
  payrollDeductionPaidBy?: string;
  payrollDeductionPaymentMethod?: string;
  payrollDeductionPaymentReference?: string;
  correctedFromId?: string;
  duplicateOfId?: string;
  duplicateCorrectionReason?: string;
  version: number;
  idempotencyKey?: string;
}

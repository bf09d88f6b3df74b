/*
 * Declares two kinds of records about voided sales: the voids themselves, and failed PIN attempts
 * on a sale. Both copy `transactionId` into an indexed `sale` column, so that either can be looked
 * up from the sale, and both are indexed by branch and time for going through a period.
 */
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';

export interface VoidAuditRecord extends BusinessRecord {
  branchId: string;
  transactionId: string;
  transactionNumber: string;
  receiptNo: string;
  reason: string;
  authorizedBy: string;
  cashierUserId?: string;
  /** The time of the void. */
  timestamp: string;
  amount: number;
  paymentMethods: string[];
  itemCount: number;
  items: Array<{ name: string; qty: number; price: number }>;
  syncStatus: 'pending';
}

/** Somebody who tried PINs on a sale. Open until the sale is voided. */
export interface PinSecurityEvent extends BusinessRecord {
  branchId: string;
  transactionId: string;
  transactionNumber: string;
  failedAttempts: number;
  firstAttemptAt: string;
  resolved: boolean;
  resolvedAt?: string;
  syncStatus: 'pending';
}

export const voidAudit = declareRecords<VoidAuditRecord>({
  name: 'void_audit',
  survivesRestore: true,
  columns: { voided_at: (record) => record.timestamp, sale: (record) => record.transactionId },
  indexes: ['branch_id, voided_at', 'sale'],
  domains: ['timeline'],
});

export const pinSecurityEvents = declareRecords<PinSecurityEvent>({
  name: 'pin_security_events',
  survivesRestore: true,
  columns: {
    first_attempt_at: (event) => event.firstAttemptAt,
    sale: (event) => event.transactionId,
    // Indexed behind `sale`, so that the open event of a sale is found without going through its
    // resolved ones.
    resolved: (event) => event.resolved,
  },
  indexes: ['branch_id, first_attempt_at', 'sale, resolved'],
  domains: ['timeline'],
});

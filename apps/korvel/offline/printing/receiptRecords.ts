import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { type StoredFileRecord, searchText } from './fileRecords';

export interface ReceiptReprint {
  id: string;
  reprintedAt: string;
  reprintedBy?: string;
  reason?: string;
}

/**
 * Says that a sale has a receipt, and what became of it. The receipt itself is made from the sale each time.
 */
export interface ReceiptMetadata extends BusinessRecord {
  branchId: string;
  transactionId: string;
  receiptNumber: string;
  generationMetadata: {
    source: 'transaction_data';
    generatedAt: string;
    generatedBy?: string;
    templateVersion: string;
    canRegenerateFromTransaction: boolean;
  };
  /** Newest first. */
  reprintMetadata: ReceiptReprint[];
  /** A photo of the paper receipt, kept for some days. */
  proofMetadata: {
    retentionDays: number;
    file?: StoredFileRecord;
    capturedAt?: string;
    expiresAt?: string;
  };
  status: 'metadata_ready' | 'voided';
  createdAt: string;
  createdBy?: string;
}

export const receiptRecords = declareRecords<ReceiptMetadata>({
  name: 'receipts',
  isSearched: true,
  columns: {
    created_at: (receipt) => receipt.createdAt,
    sale: (receipt) => receipt.transactionId,
    search: ({ receiptNumber, transactionId, status, createdBy }) =>
      searchText(receiptNumber, transactionId, status, createdBy),
  },
  indexes: ['branch_id, created_at', 'sale'],
  domains: ['receipts'],
});

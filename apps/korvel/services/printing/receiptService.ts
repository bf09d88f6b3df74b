import type { StoredFileRecord } from '@/apps/korvel/offline/printing/fileRecords';
import { type ReceiptMetadata, receiptRecords } from '@/apps/korvel/offline/printing/receiptRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { RecordPage, RecordScope } from '@/apps/korvel/offline/store/businessRecord';
import { getReceiptProofExpiry, receiptProofRetentionDays } from '@/apps/korvel/services/files/fileRetention';
import { shortId } from '@/apps/korvel/services/files/shortId';
import { searchForm } from '@/platform/values/searchForm';
import { normalizeReceiptLookupInput } from './receiptLinks';

export interface SaleOfReceipt {
  businessId: string;
  branchId: string;
  transactionId: string;
  receiptNumber: string;
  /** The user who completed the sale. */
  createdBy?: string;
}

async function change(
  scope: RecordScope,
  receiptId: string,
  next: (receipt: ReceiptMetadata) => ReceiptMetadata,
  given?: Together,
): Promise<ReceiptMetadata> {
  return within(given, async (together) => {
    const receipt = await receiptRecords.get(scope, receiptId, together);
    if (!receipt) throw new Error('Receipt metadata was not found.');
    const [saved] = await receiptRecords.save([next(receipt)], together);
    return saved ?? receipt;
  });
}

/** A receipt is void when its sale is. */
async function withSales(scope: RecordScope, receipts: ReceiptMetadata[]): Promise<ReceiptMetadata[]> {
  const sales = await salesLedger.getMany(
    scope,
    receipts.map(({ transactionId }) => transactionId),
  );
  const voided = new Set(sales.filter(({ status }) => status === 'voided').map(({ id }) => id));
  return receipts.map((receipt) =>
    voided.has(receipt.transactionId) ? { ...receipt, status: 'voided' } : receipt,
  );
}

/** Keeps what became of the receipts of this device's sales. */
export const receiptService = {
  /** Called once for each completed sale; `together` stores it with the sale. */
  async createReceiptMetadata(sale: SaleOfReceipt, together?: Together): Promise<ReceiptMetadata> {
    const now = new Date().toISOString();
    const { businessId, branchId, transactionId, receiptNumber, createdBy } = sale;
    const receipt: ReceiptMetadata = {
      id: shortId('receipt'),
      businessId,
      branchId,
      transactionId,
      receiptNumber,
      generationMetadata: {
        source: 'transaction_data',
        generatedAt: now,
        generatedBy: createdBy,
        templateVersion: 'retail_v1',
        canRegenerateFromTransaction: true,
      },
      reprintMetadata: [],
      proofMetadata: { retentionDays: receiptProofRetentionDays },
      status: 'metadata_ready',
      createdAt: now,
      updatedAt: now,
      createdBy,
    };
    const [saved] = await receiptRecords.save([receipt], together);
    return saved ?? receipt;
  },

  /** A second photo takes the place of the first, and is kept as long anew. */
  addReceiptProof(
    scope: RecordScope,
    receiptId: string,
    proofFile: StoredFileRecord,
    given?: Together,
  ): Promise<ReceiptMetadata> {
    const capturedAt = new Date().toISOString();
    const proofMetadata = {
      retentionDays: receiptProofRetentionDays,
      file: proofFile,
      capturedAt,
      expiresAt: getReceiptProofExpiry(capturedAt),
    };
    return change(scope, receiptId, (receipt) => ({ ...receipt, proofMetadata }), given);
  },

  recordReprint(
    scope: RecordScope,
    receiptId: string,
    by: { reprintedBy?: string; reason?: string } = {},
  ): Promise<ReceiptMetadata> {
    const reprint = { id: shortId('receipt-reprint'), reprintedAt: new Date().toISOString(), ...by };
    return change(scope, receiptId, (receipt) => ({
      ...receipt,
      reprintMetadata: [reprint, ...receipt.reprintMetadata],
    }));
  },

  countReceipts: (businessId: string, branchId: string): Promise<number> =>
    receiptRecords.count({ businessId, branchId }),

  getReceipt: async (
    scope: RecordScope,
    receiptId: string,
    together?: Together,
  ): Promise<ReceiptMetadata | null> => (await receiptRecords.get(scope, receiptId, together)) ?? null,

  /** Newest first, a page at a time. */
  async listReceipts(
    businessId: string,
    branchId: string,
    { search = '', after, limit }: { search?: string; after?: string | null; limit?: number } = {},
  ): Promise<RecordPage<ReceiptMetadata>> {
    const branch = { businessId, branchId };
    const query = {
      by: 'created_at',
      descending: true,
      after,
      limit,
      search: searchForm(normalizeReceiptLookupInput(search)),
    };
    const page = await receiptRecords.page(branch, query);
    return { ...page, records: await withSales(branch, page.records) };
  },
};

import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { fileCleanups, storedFiles } from '@/apps/korvel/offline/printing/fileRecords';
import { type ReceiptMetadata, receiptRecords } from '@/apps/korvel/offline/printing/receiptRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { within } from '@/apps/korvel/offline/store/businessFile';
import { getReceiptProofExpiry } from '@/apps/korvel/services/files/fileRetention';
import { fileService } from '@/apps/korvel/services/files/fileService';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { remove } from '@/platform/storage/files';
import { fillText } from '@/platform/values/filledText';
import { receiptService } from './receiptService';

/** Keeps a photo of the signed paper with its receipt. One that was there before waits to be cleaned up. */
export async function keepReceiptProof(receipt: ReceiptMetadata, localUri: string): Promise<ReceiptMetadata> {
  const { userId: createdBy } = await requireRight('pos.use');
  const { businessId, branchId, id, receiptNumber } = receipt;
  return within(undefined, async (together) => {
    const latest = await receiptService.getReceipt({ businessId }, id, together);
    const file = await fileService.replaceFile(
      {
        currentFileId: latest?.proofMetadata.file?.id,
        replacement: {
          businessId,
          branchId,
          createdBy,
          localUri,
          ownerType: 'receipt',
          ownerId: id,
          folderKey: 'receipts',
          fileName: `proof-${receiptNumber}.jpg`,
          mimeType: 'image/jpeg',
          retentionExpiresAt: getReceiptProofExpiry(),
        },
      },
      together,
    );
    return receiptService.addReceiptProof({ businessId }, id, file, together);
  });
}

/** Whether something is still to pay: the customer has signed this paper for it, and nothing else says so. */
async function isStillOwed(businessId: string, saleId: string): Promise<boolean> {
  const sale = await salesLedger.get({ businessId }, saleId);
  if (sale?.status === 'voided') return false;
  if (sale?.payments.some(({ check }) => check && check.status !== 'cleared')) return true;
  const account = `account = (SELECT account FROM credit_transactions charge
    WHERE charge.business_id = credit_transactions.business_id AND charge.source = ? AND charge.type = 'charge')`;
  const [line] = await creditTransactions.select<{ owed: number | null }>(
    'sum(delta) AS owed',
    { businessId },
    { where: account, params: [saleId] },
  );
  return (line?.owed ?? 0) > 0;
}

/** After a year away, more of them wait than anybody should wait for. */
const AT_ONCE = 100;

/**
 * Photos whose days are over wait for somebody to let them go. Those of a sale that is still owed stay, and are looked at again
 * once they are twice as old: years of unpaid papers take no longer than a month of them.
 */
export async function queueExpiredProofs(businessId: string): Promise<void> {
  const now = Date.now();
  const expired = await storedFiles.find(
    { businessId },
    {
      // The plus keeps SQLite from going through the photos of all receipts.
      where: "due_at < ? AND +owner_type = 'receipt'",
      params: [new Date(now).toISOString()],
      order: 'due_at',
      limit: AT_ONCE,
    },
  );
  for (const { id: fileId, ownerId = '', createdAt, retentionExpiresAt } of expired) {
    const receipt = await receiptService.getReceipt({ businessId }, ownerId);
    if (receipt && (await isStillOwed(businessId, receipt.transactionId))) {
      const isTwiceAsOld = new Date(2 * now - Date.parse(createdAt)).toISOString();
      await fileService.keepUntil({ businessId, fileId, retentionExpiresAt: isTwiceAsOld });
    } else await fileService.queueExpired({ businessId, fileId, cleanupAfter: retentionExpiresAt });
  }
}

/** Deletes queued files for good, with their pictures: this one, or all that wait. */
export async function deleteQueuedFiles(businessId: string, id?: string): Promise<void> {
  await requireRight('settings.manage');
  const entries = await fileCleanups.find(
    { businessId },
    { where: `status = 'queued'${id ? ' AND id = ?' : ''}`, params: id ? [id] : [] },
  );
  const files = await storedFiles.getMany(
    { businessId },
    entries.flatMap(({ fileId }) => fileId ?? []),
  );
  // First the pictures: whoever is interrupted here finds them in the list again.
  for (const { localUri } of files) if (localUri?.match(/^(file:|~)/)) await remove(localUri);
  await carryOut({
    right: 'settings.manage',
    async work(_, together) {
      const gone = files.map(({ localUri: _uri, ...file }) => ({ ...file, status: 'deleted' as const }));
      await storedFiles.save(gone, together);
      await fileCleanups.save(
        entries.map((entry) => ({ ...entry, status: 'done' })),
        together,
      );
      for (const { id, ownerId = '' } of files) {
        const receipt = await receiptRecords.get({ businessId }, ownerId, together);
        if (receipt?.proofMetadata.file?.id !== id) continue;
        const { file: _file, ...proofMetadata } = receipt.proofMetadata;
        await receiptRecords.save([{ ...receipt, proofMetadata }], together);
      }
    },
    event: (_, { branchId }) => ({
      businessId,
      branchId,
      module: 'Files',
      entityType: 'file',
      entityId: id ?? businessId,
      eventType: 'files.deleted',
      action: 'Files deleted',
      summary: fillText('{count} files deleted for good', { count: files.length }),
      relatedRoute: '/korvel/receipts',
    }),
  });
}

import type { ReceiptMetadata } from '@/apps/korvel/offline/printing/receiptRecords';
import { within } from '@/apps/korvel/offline/store/businessFile';
import { getReceiptProofExpiry } from '@/apps/korvel/services/files/fileRetention';
import { fileService } from '@/apps/korvel/services/files/fileService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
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
          ...{ businessId, branchId, createdBy, localUri },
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

import type { StoredFileRecord } from '@/apps/korvel/offline/printing/fileRecords';
import type { Expense } from '@/apps/korvel/offline/purchasing/types';
import { fileService } from '@/apps/korvel/services/files/fileService';

/** Keeps the picture of an expense's receipt among the business's files. */
export const attachReceipt = (
  { id, businessId, branchId, date, description }: Expense,
  uri: string,
): Promise<StoredFileRecord> =>
  fileService.queueUpload({
    uploadWhenConfigured: true,
    file: {
      businessId,
      branchId,
      ownerType: 'receipt',
      ownerId: id,
      folderKey: 'receipts',
      fileName: `expense-${date}-${id.slice(0, 8)}.jpg`,
      originalFileName: description,
      mimeType: 'image/jpeg',
      localUri: uri,
    },
  });

export const receiptOf = async ({ id, businessId }: Expense): Promise<string | undefined> =>
  (await fileService.listFilesForOwner(businessId, 'receipt', id))[0]?.localUri;

import { declareSalePart, nothing } from '@/apps/korvel/offline/sales/salePart';
import { receiptService } from './receiptService';

export const receiptSalePart = declareSalePart({
  sold: ({ id: transactionId, userId: createdBy, ...sale }, together) =>
    receiptService.createReceiptMetadata({ ...sale, transactionId, createdBy }, together),
  voided: nothing,
  returned: nothing,
});

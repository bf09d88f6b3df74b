import { declareSalePart, nothing } from '@/apps/korvel/offline/sales/salePart';
import { voidAuditService } from './voidAuditService';

export const voidLogSalePart = declareSalePart({
  sold: nothing,
  voided(sale, together) {
    const { businessId, branchId, id: transactionId, transactionNumber, receiptNumber, items } = sale;
    return voidAuditService.recordVoid(
      {
        businessId,
        branchId,
        transactionId,
        transactionNumber,
        receiptNo: receiptNumber || transactionNumber,
        reason: sale.voidReason ?? '',
        authorizedBy: sale.authorizedBy ?? '',
        cashierUserId: sale.voidedBy,
        timestamp: sale.voidedAt ?? sale.updatedAt,
        amount: sale.total,
        paymentMethods: sale.payments.map(({ method }) => method),
        itemCount: items.length,
        items: items.map(({ name, qty, price }) => ({ name, qty, price })),
      },
      together,
    );
  },
  returned: nothing,
});

import { debtText, onUtang } from '@/apps/korvel/offline/customers/saleDebts';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import { creditService } from './creditService';

/** Refused by the customer's limit, there is no sale either. */
export const utangSalePart = declareSalePart({
  async sold(sale, together, { debtor, cart }) {
    const amount = onUtang(sale);
    if (amount === 0) return;
    const { businessId, branchId, customerId = '', customerName = '', creditDueDate: dueDate } = sale;
    const goods = debtText(sale);
    // Who pays for many has to know for whom: an insurer, or the mother of two.
    const wantedBy = cart?.takenUp?.details.customerName || customerName;
    await creditService.chargePosSale(
      {
        businessId,
        branchId,
        customerId,
        customerName,
        amount,
        dueDate,
        customerPhone: debtor?.phone,
        customerEmail: debtor?.email,
        description: wantedBy === customerName ? goods : `${goods} · ${wantedBy}`,
        sourceId: sale.id,
        referenceNumber: sale.receiptNumber,
        createdBy: sale.userId,
      },
      together,
    );
  },
  voided(sale, together) {
    const { voidReason: reason = '', voidedBy: createdBy } = sale;
    const back = { cause: 'void', amount: onUtang(sale), reason, createdBy };
    return creditService.returnPosSale(sale, back, together);
  },
  returned({ id: cause, tenderAllocations: payments, reason, createdBy }, sale, together) {
    return creditService.returnPosSale(
      sale,
      { cause, amount: onUtang({ payments }), reason, createdBy },
      together,
    );
  },
});

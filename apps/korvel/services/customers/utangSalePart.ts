import { accountIdOf, debtText, onUtang } from '@/apps/korvel/offline/customers/saleDebts';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { dueAsBefore } from './creditBook';
import { creditService } from './creditService';

async function dueAsBeforeSale(sale: SaleTransaction, together: Together): Promise<void> {
  const { id: sourceId, customerId, createdAt, creditDueDate: dueDate, creditDueBefore: dueBefore } = sale;
  if (!customerId) return;
  await dueAsBefore(accountIdOf(sale, customerId), { sourceId, createdAt, dueDate, dueBefore }, together);
}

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
  async voided(sale, together) {
    const { voidReason: reason = '', voidedBy: createdBy } = sale;
    const back = { cause: 'void', amount: onUtang(sale), reason, createdBy };
    await creditService.returnPosSale(sale, back, together);
    await dueAsBeforeSale(sale, together);
  },
  async returned({ id: cause, tenderAllocations: payments, reason, createdBy }, sale, together) {
    const back = { cause, amount: onUtang({ payments }), reason, createdBy };
    await creditService.returnPosSale(sale, back, together);
    if (sale.status === 'refunded') await dueAsBeforeSale(sale, together);
  },
});

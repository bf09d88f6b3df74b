import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import { accountIdOf, debtText, onUtang } from '@/apps/korvel/offline/customers/saleDebts';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { findAccount, setDueDate } from './creditBook';
import { creditService } from './creditService';

/** What is owed from before is due on its own day again, unless somebody has set another since. */
async function dueAsBefore(sale: SaleTransaction, together: Together): Promise<void> {
  const { id, customerId, createdAt, creditDueDate, creditDueBefore } = sale;
  const account =
    customerId && creditDueBefore && (await findAccount(accountIdOf(sale, customerId), together));
  if (!account || account.dueDate !== creditDueDate) return;
  const later = "account = ? AND type = 'charge' AND source IS NOT ? AND created_at > ?";
  const since = { where: later, params: [account.id, id, createdAt] };
  if ((await creditTransactions.count(sale, since, together)) > 0) return;
  await setDueDate(account, creditDueBefore, together);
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
    await dueAsBefore(sale, together);
  },
  async returned({ id: cause, tenderAllocations: payments, reason, createdBy }, sale, together) {
    const back = { cause, amount: onUtang({ payments }), reason, createdBy };
    await creditService.returnPosSale(sale, back, together);
    if (sale.status === 'refunded') await dueAsBefore(sale, together);
  },
});

import { keepPlans } from '@/apps/korvel/offline/fitness/plansOfSales';
import { declareSalePart } from '@/apps/korvel/offline/sales/salePart';

/** A plan that is sold at the till opens the door from then on, as long as its sale stands. */
export const planSalePart = declareSalePart({
  sold: (sale, together) => keepPlans(sale, together),
  voided: (sale, together) => keepPlans(sale, together),
  returned(refund, sale, together) {
    const back = new Set(refund.lineAllocations.map(({ transactionItemId }) => transactionItemId));
    return keepPlans(sale, together, {
      refunds: [refund],
      lines: sale.items.filter(({ id }) => back.has(id)),
    });
  },
});

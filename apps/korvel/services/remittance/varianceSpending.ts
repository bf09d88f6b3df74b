import { billOfVariance, expenseOfVariance } from '@/apps/korvel/offline/purchasing/approvedVariances';
import { bills, expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import { registerVarianceLedger } from './varianceLedgers';

// Cash that is missing because something was paid with it is an expense or a paid bill once the owner approves.

registerVarianceLedger('expense', {
  async post(item, remittance, together) {
    const expense = expenseOfVariance(item, remittance);
    await expenses.save([expense], together);
    return expense.id;
  },
});

registerVarianceLedger('bill', {
  async post(item, remittance, together) {
    const bill = billOfVariance(item, remittance);
    await bills.save([bill], together);
    return bill.id;
  },
});

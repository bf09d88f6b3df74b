import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type SalesSummary, summarize } from '@/apps/korvel/services/sales/saleLists';
import { philippineBusinessDate } from '@/platform/businessDate';
import { roundMoney } from '@/platform/money';

export interface CashierDay extends SalesSummary {
  businessDate: string;
  refunds: number;
}

/** What one cashier has sold today, and paid back of it. */
export async function summaryOfCashier(
  branch: BranchScope,
  userId: string | undefined,
  businessDate = philippineBusinessDate(),
): Promise<CashierDay> {
  const sales = await salesLedger.find(branch, { where: 'day = ? AND counts = 1', params: [businessDate] });
  const own = new Map(
    sales.flatMap((sale) => (!sale.userId || sale.userId === userId ? [[sale.id, sale] as const] : [])),
  );
  const refunds = await refundsLedger.find(branch, { where: 'day = ?', params: [businessDate] });
  const ofOwn = refunds.flatMap((refund) => {
    const sale = own.get(refund.transactionId);
    return sale ? [{ refund, sale }] : [];
  });
  return {
    ...summarize([...own.values()], ofOwn),
    businessDate,
    refunds: roundMoney(ofOwn.reduce((sum, { refund }) => sum + refund.amount, 0)),
  };
}

/*
 * Writes a fixed set of sample lines to toLookAt, tied to real records of the branch. A voided
 * sale, up to three completed sales and a credit account are read first, because some lines point
 * at their ids. All lines are then built in memory and saved in one call.
 */
import { type ToLookAt, toLookAt } from '@/apps/korvel/offline/cash/toLookAtRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';

const HOUR = 60 * 60_000;

/** Adds lines about what a cashier did without the owner's PIN. */
export async function doubtSome(scope: BranchScope): Promise<void> {
  const [voided] = await salesLedger.find(scope, { where: "status = 'voided'", limit: 1 });
  const sold = await salesLedger.find(scope, { where: "status = 'completed'", limit: 3 });
  const [debtor] = await creditService.listAccounts(scope.businessId, scope.branchId);
  // The void line needs a sale and the limit line needs an account, so nothing is written when
  // either is missing or when lines exist already.
  if (!voided || !debtor || (await toLookAt.count(scope)) > 0) return;
  // Common fields, with a time so many hours back. It is spread first in each line, so a later
  // count or sentBy replaces the one given here.
  const line = (hours: number) => ({
    ...scope,
    updatedAt: '',
    sentBy: { id: 'ana', name: 'Ana Reyes' },
    at: new Date(Date.now() - hours * HOUR).toISOString(),
    count: 1,
  });
  const { id: saleId, receiptNumber: number, total: amount } = voided;
  // Ids are fixed words, which must stay distinct within this list. The sales line adds up what
  // was found: totals of 100, 250 and 50 give count 3 and amount 400, and no sales give 0 for
  // both.
  const lines: ToLookAt[] = [
    { ...line(1), id: 'void', kind: 'void', why: 'no_pin', saleId, number, amount },
    {
      ...line(3),
      id: 'limit',
      kind: 'utang_limit',
      why: 'no_right',
      amount: 20_000,
      accountId: debtor.id,
      name: debtor.customerName,
    },
    { ...line(2), id: 'sitting', kind: 'sitting', why: 'no_right', amount: 0, count: 3, name: 'Ben Santos' },
    {
      ...line(4),
      id: 'commission',
      kind: 'commission',
      why: 'no_right',
      amount: 900,
      name: 'Liza Cruz',
    },
    { ...line(6), id: 'plan', kind: 'plan', why: 'no_right', amount: 0, name: 'Jun Ramos' },
    {
      ...line(30),
      id: 'sales',
      kind: 'sales',
      why: 'no_pin',
      saleIds: sold.map(({ id }) => id),
      count: sold.length,
      sentBy: { id: 'till', name: 'Counter tablet' },
      amount: sold.reduce((sum, { total }) => sum + total, 0),
    },
    {
      ...line(5),
      id: 'left',
      kind: 'left',
      why: 'left',
      count: 12,
      amount: 1240,
      paid: 300,
      others: 1,
      upTo: 1,
      sentBy: { id: 'ben', name: 'Ben Santos' },
    },
  ];
  await toLookAt.save(lines);
}

import {
  amountOf,
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  openingOne,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { paidForNothing, standingOf } from '@/apps/korvel/offline/purchasing/billEntries';
import { bills, expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { Expense, StoredBill } from '@/apps/korvel/offline/purchasing/types';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const MOST = 80;

/** Hand-overs also list what was paid by phone or card, which takes nothing out of a drawer. */
function remittanceStatus({ paymentMethod = 'cash', remittanceDeductionId }: StoredBill): string | undefined {
  if (paymentMethod === 'others') return 'External account / no POS remittance';
  if (!remittanceDeductionId) return 'No remittance deduction recorded';
  return paymentMethod === 'cash' ? 'Taken from the cash drawer' : undefined;
}

function noticeOfPaid(bill: StoredBill): Notice {
  const last = bill.entries?.findLast(({ kind }) => kind === 'payment');
  const { id, name, billNumber, amount, paidBy = last?.by, paymentMethod = last?.method } = bill;
  const { paidAt = bill.updatedAt, balance } = standingOf(bill);
  const via = fillText('Paid via {method}', { method: paymentMethodLabel(paymentMethod ?? 'cash') });
  if (balance < 0) {
    const tooMuch = { amount: formatPeso(-balance) };
    return {
      id: stableId('bill-paid-twice', id),
      category: 'money',
      priority: 'warning',
      title: 'Paid too much',
      message: joined(
        name,
        billNumber,
        fillText('{amount} was paid too much: two people have paid it.', tooMuch),
      ),
      relatedEntityId: id,
      createdAt: last?.at ?? paidAt,
      details: { user: last?.by, module: 'Bills' },
      subject: name,
    };
  }
  return {
    id: stableId('bill-paid', id, paidAt),
    category: 'money',
    priority: 'info',
    title: 'Bill paid',
    message: joined(name, formatPeso(amount), via, remittanceStatus(bill)),
    relatedEntityId: id,
    createdAt: paidAt,
    details: { user: paidBy, module: 'Bills', previousValue: 'Unpaid', newValue: via },
    subject: name,
  };
}

function noticeOfCancelled(bill: StoredBill): Notice | [] {
  const paid = paidForNothing(bill);
  if (paid === 0) return [];
  const { id, name, billNumber, updatedAt: createdAt } = bill;
  return {
    category: 'money',
    priority: 'warning',
    id: stableId('cancelled-bill-paid', id, paid),
    relatedEntityId: id,
    subject: name,
    createdAt,
    title: 'Paid too much',
    message: joined(
      name,
      billNumber,
      fillText('{amount} was paid, though somebody else had cancelled the bill.', {
        amount: formatPeso(paid),
      }),
    ),
    details: { module: 'Bills' },
  };
}

export const paidBillNotices: NoticeSource = {
  for: ['bills.manage'],
  domains: ['bills'],
  async list(branch) {
    const paid = await bills.find(branch, newestBy('paid_at', MOST));
    const cancelled = await bills.find(branch, {
      where: "paid_at = '' AND is_begun = 1 AND updated_at >= ?",
      params: [tellsSince()],
    });
    return [
      ...cancelled.flatMap(noticeOfCancelled),
      ...inBursts(paid.map(noticeOfPaid), (count) => fillText('{count} bills paid', { count })),
    ].map(openingOne('/korvel/bills', 'bill'));
  },
};

const noticeOfExpense = ({ id, amount, categoryName, description, paidBy, createdAt }: Expense): Notice => ({
  id: stableId('drawer-expense', id),
  category: 'money',
  priority: 'info',
  title: 'Paid out of the cash drawer',
  message: joined(formatPeso(amount), description || categoryName),
  relatedEntityId: id,
  createdAt,
  details: { user: paidBy, module: 'Expenses' },
  subject: description || categoryName,
  typed: [description],
  amount,
});

/** Tells of money that left a till. Expenses that are entered in the office are no news there. */
export const drawerExpenseNotices: NoticeSource = {
  for: ['expenses.manage'],
  domains: ['expenses'],
  async list(branch) {
    const since = tellsSince();
    const newest = await expenses.find(branch, {
      where: 'place >= ?',
      params: [since.slice(0, 10)],
      order: 'place DESC',
      limit: MOST,
    });
    const fromDrawer = newest.filter(
      ({ cashSource, createdAt }) => cashSource === 'cash_drawer' && createdAt >= since,
    );
    return inBursts(fromDrawer.map(noticeOfExpense), (count, several) =>
      fillText('Paid out of the cash drawer: {amount} in {count} expenses', {
        count,
        amount: amountOf(several),
      }),
    ).map(openingOne('/korvel/expenses', 'expense'));
  },
};

import {
  creditAccounts,
  creditTransactions,
  readAccounts,
} from '@/apps/korvel/offline/customers/creditLedger';
import type { CreditAccount, CreditTransaction } from '@/apps/korvel/offline/customers/types';
import {
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  openingOne,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

const MOST_LINES = 60;
const MOST_OPENED = 40;

const about = (account: CreditAccount) =>
  ({
    category: 'money',
    relatedEntityId: account.id,
    subject: account.customerName,
  }) as const;

const outstanding = ({ balance }: CreditAccount) =>
  balance < 0
    ? joined('Paid too much', formatPeso(-balance))
    : fillText('{amount} outstanding', { amount: formatPeso(balance) });

function noticeOfOpened(account: CreditAccount): Notice {
  const { id, customerName, customerPhone, creditLimit, dueDate, balance, createdAt, createdBy } = account;
  const limit = fillText('Limit {amount}', { amount: formatPeso(creditLimit) });
  return {
    ...about(account),
    id: stableId('credit-account-opened', id, createdAt),
    priority: balance > 0 ? 'warning' : 'info',
    title: 'Credit account opened',
    message: joined(
      customerName,
      customerPhone,
      limit,
      dueDate && fillText('Due {date}', { date: dayText(dueDate) }),
    ),
    createdAt,
    details: { user: createdBy, module: 'Credit', previousValue: 'No credit account', newValue: limit },
  };
}

function noticeOfLine(account: CreditAccount, line: CreditTransaction): Notice {
  const { id, type, amount, paymentMethod, description, createdAt, createdBy } = line;
  const isCharge = type === 'charge';
  return {
    ...about(account),
    id: stableId('credit-tx', id),
    priority: isCharge ? 'warning' : 'info',
    title: isCharge ? 'Credit charge posted' : 'Credit payment received',
    message: joined(
      account.customerName,
      `${isCharge ? '+' : '-'}${formatPeso(amount)}`,
      paymentMethod && paymentMethodLabel(paymentMethod),
      description,
    ),
    createdAt,
    details: { user: createdBy, module: 'Credit', newValue: outstanding(account) },
  };
}

/** Who took three things on utang today is told of once, with what they owe by now. */
function noticeOfDay(account: CreditAccount, lines: readonly CreditTransaction[]): Notice {
  const [newest] = lines;
  const { dueDate } = account;
  const isLate = dueDate !== undefined && dueDate < philippineBusinessDate() && account.balance > 0;
  return {
    ...about(account),
    id: stableId('credit-balance', account.id, philippineBusinessDate(newest?.createdAt)),
    priority: isLate ? 'warning' : 'info',
    title: 'Credit balance updated',
    message: joined(account.customerName, outstanding(account)),
    createdAt: newest?.createdAt ?? '',
    details: { user: newest?.createdBy, module: 'Credit', newValue: outstanding(account) },
  };
}

async function newestLines(branch: BranchScope): Promise<CreditTransaction[]> {
  // Goods that came back take their refund's notice. The index has the types apart.
  const found = await Promise.all(
    ['charge', 'payment'].map((type) =>
      creditTransactions.find(branch, {
        where: 'type = ? AND created_at >= ?',
        params: [type, tellsSince()],
        order: 'created_at DESC',
        limit: MOST_LINES,
      }),
    ),
  );
  return found.flat().sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

export const utangNotices: NoticeSource = {
  for: ['credit.manage'],
  domains: ['credit'],
  async list(branch) {
    const [lines, opened] = await Promise.all([
      newestLines(branch),
      creditAccounts.find(branch, newestBy('updated_at', MOST_OPENED)),
    ]);
    const isNew = new Set(opened.flatMap(({ id, createdAt }) => (createdAt >= tellsSince() ? [id] : [])));
    const ids = [...new Set([...lines.map(({ creditAccountId }) => creditAccountId), ...isNew])];
    const accounts = await readAccounts({ ...branch, ids }, philippineBusinessDate());
    const told = accounts.flatMap((account) => {
      const days = new Map<string, CreditTransaction[]>();
      for (const line of lines) {
        if (line.creditAccountId !== account.id) continue;
        const day = philippineBusinessDate(line.createdAt);
        days.set(day, [...(days.get(day) ?? []), line]);
      }
      return [
        ...(isNew.has(account.id) ? [noticeOfOpened(account)] : []),
        ...[...days.values()].map((ofDay) => {
          const [only] = ofDay;
          return only && ofDay.length === 1 ? noticeOfLine(account, only) : noticeOfDay(account, ofDay);
        }),
      ];
    });
    return inBursts(told, (count, [first]) => {
      if (first?.title === 'Credit account opened')
        return fillText('{count} credit accounts opened', { count });
      if (first?.title === 'Credit charge posted')
        return fillText('{count} credit charges posted', { count });
      if (first?.title === 'Credit balance updated')
        return fillText('{count} credit balances updated', { count });
      return fillText('{count} credit payments received', { count });
    }).map(openingOne('/korvel/credit', 'account'));
  },
};

import {
  creditAccounts,
  creditTransactions,
  readAccounts,
} from '@/apps/korvel/offline/customers/creditLedger';
import { customerEvents, customers } from '@/apps/korvel/offline/customers/customerBook';
import type { CreditAccount, CreditTransaction } from '@/apps/korvel/offline/customers/types';
import { staffNames } from '@/apps/korvel/offline/employees/staffNames';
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
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  findAmong,
  isCalledSo,
  longestWord,
  newestOf,
} from '@/apps/korvel/services/activity/activitySource';
import { manyFromAfar, newestFromAfar } from '@/apps/korvel/services/activity/recordsFromAfar';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { searchForm } from '@/platform/values/searchForm';
import { nameInTrail } from './nameInTrail';

const { green, red, orange, blue } = activityColors;

const UTANG = {
  charge: ['Utang Added', orange],
  payment: ['Utang Paid', green],
  return: ['Utang Taken Back', blue],
} as const;

interface About {
  customerId: string;
  createdBy?: string;
  sentBy?: CreditTransaction['sentBy'];
}

/** Whom each record is about, and who wrote it, in two looks for a whole page. */
async function peopleOf({ businessId }: BranchScope, records: readonly About[], isFromAfar = false) {
  const session: Pick<KorvelSession, 'businessVertical'> &
    Partial<Pick<KorvelSession, 'userId' | 'firstName'>> = (await getKorvelSession()) ?? {};
  const ids = records.map(({ customerId }) => customerId);
  const [known, staff] = await Promise.all([
    isFromAfar ? manyFromAfar(customers, businessId, ids) : customers.getMany({ businessId }, ids),
    staffNames(
      businessId,
      records.flatMap(({ createdBy }) => createdBy ?? []),
    ),
  ]);
  const names = new Map(known.map((customer) => [customer.id, nameInTrail(customer, session)]));
  return {
    customer: ({ customerId }: About) => names.get(customerId) ?? 'Deleted customer',
    author: ({ createdBy = '', sentBy }: About) =>
      staff.get(createdBy) ?? (createdBy === session.userId ? session.firstName : sentBy?.name),
  };
}

/** Answers the condition for a search. Beside what is entered itself, the customer's name finds it. */
function mayBeFound({ businessId }: BranchScope, page: ActivityPage, titles: readonly string[]) {
  const search = longestWord(page.search.replace(/[₱,]/g, ''));
  if (!search || titles.some((title) => isCalledSo(searchForm(title), page)))
    return { where: '1', params: [] };
  return {
    where: `(instr(lower(value), ?) > 0 OR octet_length(value) <> length(value)
      OR customer IN (SELECT id FROM customers WHERE business_id = ? AND instr(search, ?) > 0))`,
    params: [search, businessId, search],
  };
}

async function readUtang(
  type: CreditTransaction['type'],
  branch: BranchScope,
  page: ActivityPage,
  offset: number,
): Promise<ActivityEvent[]> {
  const [title, color] = UTANG[type];
  const { where, params } = mayBeFound(branch, page, [title]);
  const query = newestOf(page, `type = ? AND ${where}`, [type, ...params]);
  const lines = page.isFromAfar
    ? await newestFromAfar(creditTransactions, branch, { ...page, offset, only: { type } })
    : await creditTransactions.find(branch, { ...query, offset });
  const people = await peopleOf(branch, lines, page.isFromAfar);
  return lines.map((line) => {
    const { id, amount, paymentMethod, description, referenceNumber, createdAt } = line;
    const method = paymentMethod && paymentMethodLabel(paymentMethod);
    return {
      id: `utang_${id}`,
      type: `utang.${type}`,
      category: 'customer',
      title,
      description: joined(
        people.customer(line),
        formatPeso(amount),
        method,
        // For a payment without a note, the title has said it.
        type !== 'payment' || line.paymentNotes ? description : '',
        people.author(line),
      ),
      color,
      createdAt,
      sourceId: referenceNumber ?? id,
      meta: { amount, paymentMethod: method },
    };
  });
}

const UTANG_TYPES = Object.keys(UTANG) as Array<keyof typeof UTANG>;

export const utangActivities: ActivitySource = {
  tells: 'customer',
  titles: Object.values(UTANG).map(([title]) => title),
  sums: { customer: UTANG_TYPES.map((type) => `utang:${type}`) },
  async read(branch, page) {
    // Each type is read by the index that sums them.
    const found = UTANG_TYPES.map((type) =>
      findAmong(page, (limit, offset) => readUtang(type, branch, { ...page, limit }, offset)),
    );
    return (await Promise.all(found)).flat();
  },
};

const colorOf = (type: string) => {
  if (type === 'customer_added') return green;
  if (type.endsWith('archived')) return red;
  return type.endsWith('added') ? blue : orange;
};

interface Details {
  tag?: string;
  reason?: string;
  amount?: number;
  /** For utang: the limit, and what it was before. */
  limit?: number;
  before?: number;
}

const saidBy = ({ tag, reason, amount, limit, before }: Details) =>
  joined(
    tag,
    reason,
    amount !== undefined && formatPeso(amount),
    limit !== undefined &&
      [before, limit]
        .flatMap((pesos) => pesos ?? [])
        .map(formatPeso)
        .join(' → '),
  );

async function readCustomers(
  { businessId, branchId }: BranchScope,
  page: ActivityPage,
  offset: number,
): Promise<ActivityEvent[]> {
  const branch = { businessId, branchId };
  const { where, params } = mayBeFound(branch, page, []);
  // Some belong to the whole business.
  const query = newestOf(page, `branch_id IN ('', ?) AND ${where}`, [branchId, ...params]);
  const events = page.isFromAfar
    ? await newestFromAfar(customerEvents, branch, { ...page, offset, withBusiness: true })
    : await customerEvents.find({ businessId }, { ...query, offset });
  const people = await peopleOf(branch, events, page.isFromAfar);
  return events.map((event) => ({
    id: `customer_${event.id}`,
    type: 'customer',
    category: 'customer',
    title: event.type === 'archived' ? 'Customer Archived' : event.title,
    description: joined(people.customer(event), saidBy(event.details ?? {}), people.author(event)),
    color: colorOf(event.type),
    createdAt: event.createdAt,
    sourceId: event.customerId,
  }));
}

export const customerActivities: ActivitySource = {
  tells: 'customer',
  sums: { customer: ['customer_events'] },
  read: (branch, page) =>
    findAmong(page, (limit, offset) => readCustomers(branch, { ...page, limit }, offset)),
};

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
  // Goods that came back take their refund's notice, and utang that was cancelled has no other. The index has the types apart.
  const found = await Promise.all(
    Object.keys(UTANG).map((type) =>
      creditTransactions.find(branch, {
        where: "type = ? AND created_at >= ? AND (type <> 'return' OR source LIKE '%:cancelled')",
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
          return only && ofDay.length === 1 && only.type !== 'return'
            ? noticeOfLine(account, only)
            : noticeOfDay(account, ofDay);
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

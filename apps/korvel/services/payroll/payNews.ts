import { staffNames } from '@/apps/korvel/offline/employees/staffNames';
import {
  amountOf,
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
  tellsSince,
} from '@/apps/korvel/offline/notifications/notice';
import { payCharges, payRecords, payRepayments } from '@/apps/korvel/offline/payroll/payRecords';
import { moneyMovedAt, payStateOf } from '@/apps/korvel/offline/payroll/payState';
import type { PayCharge, PayRecord } from '@/apps/korvel/offline/payroll/types';
import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import { commissionReleases } from '@/apps/korvel/offline/salon/commissionRecords';
import type { Sender } from '@/apps/korvel/offline/store/branchOwned';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { type ActivityEvent, activityColors } from '@/apps/korvel/services/activity/activityEvent';
import {
  type ActivityPage,
  type ActivitySource,
  activitiesOf,
  findAmong,
} from '@/apps/korvel/services/activity/activitySource';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { payLineText } from './payLineText';

// Money that goes to staff, and comes back. The trail is read by all who may open the timeline, and wages are not for all of them:
// only those who may see pay are told, from its own records.

const { green, red, orange, blue } = activityColors;
const ofPay = { for: readers.wages.read, tells: 'user' } as const;

interface Handed {
  id: string;
  type: string;
  title: string;
  color: string;
  amount?: number;
  employeeName: string;
  /** What it was for, or how it was paid. */
  details?: string;
  by: string;
  sentBy?: Sender;
  at: string;
  sourceId: string;
}

/** Who has handed out money. Only an owner stands not among the staff: they sit here, or the cloud has noted their name. */
async function authorsOf(businessId: string, handed: readonly Handed[]) {
  const [names, session] = await Promise.all([
    staffNames(
      businessId,
      handed.map(({ by }) => by),
    ),
    getKorvelSession(),
  ]);
  return ({ by, sentBy }: Handed) =>
    names.get(by) ?? (by === session?.userId ? session.firstName : undefined) ?? sentBy?.name;
}

async function toActivities(businessId: string, handed: readonly Handed[]): Promise<ActivityEvent[]> {
  const authorOf = await authorsOf(businessId, handed);
  return handed.map((one) => {
    const { amount, employeeName, details, by, sentBy, at, ...event } = one;
    const author = authorOf(one);
    return {
      ...event,
      category: ofPay.tells,
      description: joined(
        employeeName,
        amount !== undefined && formatPeso(amount),
        details,
        author !== employeeName && (author ?? 'Owner'),
      ),
      typed: [employeeName, author ?? ''],
      createdAt: at,
      meta: { amount, authorizedBy: author ?? 'Owner' },
    };
  });
}

/** Each time that a pay was handed out or taken back: after a revision, the difference is another. */
const stepsOf = ({ id: payId, employeeName, steps }: PayRecord): Handed[] =>
  steps.flatMap((step) => {
    const { id, at, by, sentBy } = step;
    const of = { id: `pay_${id}`, at, by, sentBy, employeeName, sourceId: payId };
    if (step.kind === 'paid') {
      const details = paymentMethodLabel(step.method);
      return {
        ...of,
        type: 'pay.released',
        title: 'Pay released',
        color: green,
        amount: step.amount,
        details,
      };
    }
    if (step.kind !== 'cancelled') return [];
    return { ...of, type: 'pay.cancelled', title: 'Pay cancelled', color: red, details: step.reason };
  });

const AT_ONCE = 50;

/** The newest steps between two times. */
async function stepsBetween(
  branch: BranchScope,
  { from, until }: Pick<ActivityPage, 'from' | 'until'>,
  most = Number.POSITIVE_INFINITY,
): Promise<Handed[]> {
  const found: Handed[] = [];
  for (let offset = 0; ; offset += AT_ONCE) {
    const newest = { order: 'money_at DESC, id DESC', limit: AT_ONCE, offset };
    const pays = await payRecords.find(branch, { where: 'money_at >= ?', params: [from], ...newest });
    found.push(...pays.flatMap(stepsOf).filter(({ at }) => at >= from && at <= until));
    const [last] = pays.slice(-1);
    // Whatever is read next was paid no later than this one.
    const isDone = found.filter(({ at }) => at > ((last && moneyMovedAt(last)) ?? '')).length >= most;
    if (pays.length < AT_ONCE || isDone) {
      return found.sort((a, b) => b.at.localeCompare(a.at) || b.id.localeCompare(a.id)).slice(0, most);
    }
  }
}

export const payActivities: ActivitySource = {
  ...ofPay,
  titles: ['Pay released', 'Pay cancelled'],
  count: async (branch, times) => (await stepsBetween(branch, times)).length,
  read: (branch, page) =>
    findAmong(page, async (limit, offset) => {
      const steps = await stepsBetween(branch, page, offset + limit);
      return toActivities(branch.businessId, steps.slice(offset));
    }),
};

/** The label of a debt, with its days as people read them. */
const asWritten = (label = '') => payLineText(label, undefined, (words) => words);

/** Loans, advances and whatever else somebody has noted. Receipts and hand-overs tell of the debts that they have made. */
export const staffDebtActivities = activitiesOf({
  ...ofPay,
  kind: payCharges,
  by: 'created_at',
  where: `total IS NOT NULL AND substr(id, 15, 1) <> '8'`,
  titles: ['Staff debt added'],
  activities: (charges, { businessId }) =>
    toActivities(
      businessId,
      charges.map(({ id, employeeName, label, total, corrected, createdAt, createdBy }) => ({
        id: `staff_debt_${id}`,
        type: 'staff_debt.added',
        title: 'Staff debt added',
        color: orange,
        amount: corrected?.total ?? total,
        employeeName,
        details: asWritten(label),
        by: createdBy,
        at: createdAt,
        sourceId: id,
      })),
    ),
});

/** "₱50,000.00 → ₱5,000.00"; a loan that nobody got ends at nothing. */
const correctionText = ({ corrected, total = 0 }: PayCharge): string | undefined =>
  corrected && `${formatPeso(corrected.total)} → ${formatPeso(total)}`;

export const correctedDebtActivities = activitiesOf({
  ...ofPay,
  kind: payCharges,
  by: 'corrected_at',
  titles: ['Staff debt corrected'],
  activities: (charges, { businessId }) =>
    toActivities(
      businessId,
      charges.map((charge) => ({
        id: `corrected_debt_${charge.id}`,
        type: 'staff_debt.corrected',
        title: 'Staff debt corrected',
        color: orange,
        employeeName: charge.employeeName,
        details: joined(correctionText(charge), asWritten(charge.label)),
        by: charge.corrected?.by ?? '',
        at: charge.corrected?.at ?? '',
        sourceId: charge.id,
      })),
    ),
});

export const staffRepaymentActivities = activitiesOf({
  ...ofPay,
  kind: payRepayments,
  by: 'created_at',
  // What was entered by mistake was taken back.
  where: "value ->> '$.amount' > 0",
  titles: ['Staff debt paid'],
  async activities(repayments, { businessId }) {
    const ids = repayments.map(({ chargeId }) => chargeId);
    const charges = new Map((await payCharges.getMany({ businessId }, ids)).map((one) => [one.id, one]));
    return toActivities(
      businessId,
      repayments.map(({ id, chargeId, amount, createdAt, createdBy }) => ({
        id: `staff_repayment_${id}`,
        type: 'staff_debt.paid',
        title: 'Staff debt paid',
        color: blue,
        amount,
        employeeName: charges.get(chargeId)?.employeeName ?? '',
        details: asWritten(charges.get(chargeId)?.label),
        by: createdBy,
        at: createdAt,
        sourceId: chargeId,
      })),
    );
  },
});

export const commissionActivities = activitiesOf({
  ...ofPay,
  kind: commissionReleases,
  by: 'at',
  titles: ['Commission released'],
  activities: (releases, { businessId }) =>
    toActivities(
      businessId,
      releases.map(({ id, employeeName, releaseNumber, totalReleased, releasedAt, releasedBy }) => ({
        id: `commission_${id}`,
        type: 'pay.commission',
        title: 'Commission released',
        color: green,
        amount: totalReleased,
        employeeName,
        details: releaseNumber,
        by: releasedBy,
        at: releasedAt,
        sourceId: releaseNumber,
      })),
    ),
});

const MOST = 60;

function noticeOfPay(record: PayRecord): Notice | undefined {
  const { status, at, payslip, revision } = payStateOf(record);
  const isPaid = status === 'paid';
  if (!at || !payslip || (!isPaid && status !== 'ready' && status !== 'cancelled')) return undefined;
  const net = fillText('{amount} net pay', { amount: formatPeso(payslip.net) });
  return {
    id: stableId(`payroll-${status}`, record.id, revision),
    category: 'employees',
    priority: isPaid ? 'info' : 'warning',
    title: isPaid ? 'Pay released' : status === 'ready' ? 'Pay is ready to be approved' : 'Pay cancelled',
    message: joined(record.employeeName, net),
    relatedRoute: '/korvel/payroll',
    relatedEntityId: record.id,
    createdAt: at,
    details: { module: 'Payroll', newValue: net },
    subject: record.employeeName,
    amount: payslip.net,
  };
}

const MANY_PAYS: Readonly<Record<string, string>> = {
  'Pay released': 'Pay released to {count} people: {amount}',
  'Pay is ready to be approved': '{count} pays are ready to be approved: {amount}',
  'Pay cancelled': '{count} pays cancelled: {amount}',
};

/**
 * Tells what was handed out, and what waits for somebody's word. Drafts follow the hours by themselves, and
 * are no news.
 */
export const payNotices: NoticeSource = {
  for: readers.wages.read,
  domains: ['payroll'],
  async list(branch) {
    const newest = await payRecords.find(branch, newestBy('at', MOST));
    return inBursts(
      newest.flatMap((record) => noticeOfPay(record) ?? []),
      (count, several) =>
        fillText(MANY_PAYS[several[0]?.title ?? ''] ?? '', { count, amount: amountOf(several) }),
    );
  },
};

function noticeOfCharge(one: PayCharge): Notice {
  const { id, employeeName, label, total, isPaused, corrected, ...charge } = one;
  const { createdAt, updatedAt } = charge;
  // Money that was lent is told of once, all of it; what each payday takes, whenever it changes.
  const isLent = total !== undefined && !isPaused;
  const amount = total ?? charge.amount;
  const common = {
    category: 'employees',
    relatedRoute: '/korvel/payroll?tab=deductions',
    relatedEntityId: id,
    details: { module: 'Payroll' },
    subject: employeeName,
    amount,
  } as const;
  if (corrected && !isPaused) {
    return {
      ...common,
      id: stableId('staff-debt-corrected', id, corrected.at),
      priority: 'warning',
      title: 'Staff debt corrected',
      message: joined(employeeName, correctionText(one), asWritten(label)),
      createdAt: corrected.at,
    };
  }
  return {
    ...common,
    id: isLent ? stableId('staff-debt', id) : stableId('payroll-deduction-schedule', id, updatedAt),
    priority: isPaused ? 'warning' : 'info',
    title: isLent
      ? 'Staff debt added'
      : isPaused
        ? 'Payroll deduction paused'
        : 'Payroll deduction scheduled',
    message: joined(employeeName, formatPeso(amount), asWritten(label)),
    createdAt: isLent ? createdAt : updatedAt,
  };
}

export const deductionNotices: NoticeSource = {
  for: readers.wages.read,
  domains: ['payroll'],
  async list(branch) {
    const changed = await payCharges.find(branch, newestBy('updated_at', MOST));
    const since = tellsSince();
    // Nobody owes a meal whose sale was voided.
    const owed = changed.filter(({ total, corrected }) => total !== 0 || corrected);
    const notices = owed.map(noticeOfCharge).filter(({ createdAt }) => createdAt >= since);
    return inBursts(notices, (count, several) => {
      const told = { count, amount: amountOf(several) };
      return several[0]?.title === 'Staff debt added'
        ? fillText('Staff debts: {amount} in {count} entries', told)
        : fillText('Payroll deductions: {amount} in {count} entries', told);
    });
  },
};

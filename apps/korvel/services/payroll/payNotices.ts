import {
  inBursts,
  type Notice,
  type NoticeSource,
  newestBy,
  stableId,
} from '@/apps/korvel/offline/notifications/notice';
import { payCharges, payRecords } from '@/apps/korvel/offline/payroll/payRecords';
import { payStateOf } from '@/apps/korvel/offline/payroll/payState';
import type { PayCharge, PayRecord } from '@/apps/korvel/offline/payroll/types';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';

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
  };
}

const MANY_PAYS: Readonly<Record<string, string>> = {
  'Pay released': 'Pay released to {count} people',
  'Pay is ready to be approved': '{count} pays are ready to be approved',
  'Pay cancelled': '{count} pays cancelled',
};

/**
 * Tells what was handed out, and what waits for somebody's word. Drafts follow the hours by themselves, and
 * are no news.
 */
export const payNotices: NoticeSource = {
  for: ['payroll.view', 'payroll.manage'],
  domains: ['payroll'],
  async list(branch) {
    const newest = await payRecords.find(branch, newestBy('at', MOST));
    return inBursts(
      newest.flatMap((record) => noticeOfPay(record) ?? []),
      (count, [first]) => fillText(MANY_PAYS[first?.title ?? ''] ?? '', { count }),
    );
  },
};

function noticeOfCharge({ id, employeeName, label, amount, isPaused, updatedAt }: PayCharge): Notice {
  return {
    id: stableId('payroll-deduction-schedule', id, updatedAt),
    category: 'employees',
    priority: isPaused ? 'warning' : 'info',
    title: isPaused ? 'Payroll deduction paused' : 'Payroll deduction scheduled',
    message: joined(employeeName, label, formatPeso(amount)),
    relatedRoute: '/korvel/payroll',
    relatedEntityId: id,
    createdAt: updatedAt,
    details: { module: 'Payroll' },
    subject: employeeName,
  };
}

export const deductionNotices: NoticeSource = {
  for: ['payroll.view', 'payroll.manage'],
  domains: ['payroll'],
  async list(branch) {
    const changed = await payCharges.find(branch, newestBy('updated_at', MOST));
    return inBursts(changed.map(noticeOfCharge), (count) =>
      fillText('Payroll deductions: {count}', { count }),
    );
  },
};

import { paymentMethodLabel } from '@/apps/korvel/offline/pos/paymentMethods';
import type { Expense, StoredBill } from '@/apps/korvel/offline/purchasing/types';
import { fillText } from '@/platform/values/filledText';

type Payment = Pick<Expense | StoredBill, 'paymentMethod' | 'cashSource' | 'remittanceDeductionId'>;

const WORDS = {
  expense: {
    drawer: 'Cash (From Cashdrawer) · Expense',
    posted: '{method} · Remittance expense {id}',
  },
  bill: { drawer: 'Cash (From Cashdrawer) · Bill', posted: '{method} · Remittance bill {id}' },
};

const isFromDrawer = ({ cashSource, remittanceDeductionId }: Payment) =>
  cashSource ? cashSource === 'cash_drawer' : remittanceDeductionId !== undefined;

/** Says before payments are taken back what becomes of the cash: none of it returns to a drawer that had not paid. */
export const cashGoesBack = ({
  entries = [],
  ...payment
}: Payment & Pick<StoredBill, 'entries'>): string | undefined =>
  [payment, ...entries.map(({ method, cashSource }) => ({ paymentMethod: method, cashSource }))].some(
    (paid) => (paid.paymentMethod ?? 'cash') === 'cash' && isFromDrawer(paid),
  )
    ? 'What was paid for it counts as being in the drawer again, unless it was handed over already.'
    : undefined;

/** How it was paid, with what finds it in a hand-over. */
export function paymentAuditLabel(kind: keyof typeof WORDS, payment: Payment): string {
  const { paymentMethod = 'cash', remittanceDeductionId: id } = payment;
  const method = paymentMethodLabel(paymentMethod);
  if (paymentMethod === 'cash') {
    return isFromDrawer(payment) ? WORDS[kind].drawer : 'Cash (Not from Cashdrawer)';
  }
  if (id) return fillText(WORDS[kind].posted, { method, id });
  return paymentMethod === 'others'
    ? fillText('{method} · External account / no POS remittance', { method })
    : method;
}

/** The same in two words, for a row. */
export const shortPaymentLabel = (payment: Payment): string =>
  payment.paymentMethod === 'cash'
    ? isFromDrawer(payment)
      ? 'Cash from the drawer'
      : 'Cash'
    : paymentMethodLabel(payment.paymentMethod);

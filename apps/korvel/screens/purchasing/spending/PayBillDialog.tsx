import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { type Bill, billService } from '@/apps/korvel/services/purchasing/billService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { dueNoteOf } from './billTexts';
import { PaymentFields, paymentOf, startOfPayment, useCashSources, wrongPayment } from './PaymentFields';

/** Says how much goes, and from where, before it goes. */
export function PayBillDialog({ bill, onClose }: { bill: Bill; onClose: () => void }) {
  const paidBy = useVerifiedKorvelSession()?.userId;
  const { usual } = useCashSources(bill);
  const form = useForm({
    start: startOfPayment,
    check: wrongPayment,
    save: (values) => billService.markPaid(bill, bill.id, { ...paymentOf(values, usual), paidBy }),
    onSaved: onClose,
    failedTitle: 'The bill was not paid',
  });
  return (
    <FormDialog
      form={form}
      title={bill.name}
      asTyped="title"
      subtitle={dueNoteOf(bill).label}
      onClose={onClose}
      alwaysFloating
      saveLabel={fillText('Pay {amount}', { amount: formatPeso(bill.amount) })}
    >
      <PaymentFields
        branch={bill}
        context="bill"
        values={form.values}
        amount={bill.amount}
        method={form.selection('method')}
        cashSource={form.selection('cashSource')}
        notes={form.text('paymentNotes')}
      />
    </FormDialog>
  );
}

import { useState } from 'react';
import { UtangStanding } from '@/apps/korvel/components/customers/utang/UtangStanding';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { CreditAccount } from '@/apps/korvel/offline/customers/types';
import { findAccount } from '@/apps/korvel/services/customers/creditBook';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';

export interface UtangChargeDialogProps {
  account: CreditAccount;
  userId?: string;
  onClose: () => void;
}

/** Utang that no sale has written down, such as that of the old notebook. */
export function UtangChargeDialog({ account: opened, userId, onClose }: UtangChargeDialogProps) {
  const { id, customerName } = opened;
  // The limit may be raised below.
  const { value } = useLoaded({ of: id, domains: ['credit'], load: () => findAccount(id) });
  const account = value ?? opened;
  const { balance, creditLimit, businessId, branchId, customerId } = account;
  const left = roundMoney(Math.max(0, creditLimit - balance));
  const [sourceId] = useState(newUuid);
  const form = useForm({
    start: { amount: '', description: '' },
    check: ({ amount }) => {
      const charged = roundMoney(readAmount(amount));
      return {
        amount: !(charged > 0)
          ? 'Enter a valid utang amount.'
          : charged > left
            ? fillText('Only {left} is left of the limit of {limit}.', {
                left: formatPeso(left),
                limit: formatPeso(creditLimit),
              })
            : undefined,
      };
    },
    save: ({ amount, description }) =>
      creditService.charge(id, readAmount(amount), description.trim() || 'Manual utang added', userId, {
        sourceId,
      }),
    onSaved: onClose,
    failedTitle: 'The utang was not saved',
  });
  return (
    <FormDialog
      form={form}
      title="Add utang"
      subtitle={fillText('{name} can still take {amount}', { name: customerName, amount: formatPeso(left) })}
      onClose={onClose}
      alwaysFloating
      saveLabel="Save utang"
    >
      <MoneyField label="Amount" autoFocus {...form.text('amount')} />
      {roundMoney(readAmount(form.values.amount)) > left ? (
        <UtangStanding
          branch={{ businessId, branchId }}
          customer={{ id: customerId, customerName }}
          standing={{ isKnown: true, balance, creditLimit }}
          amount={roundMoney(readAmount(form.values.amount))}
        />
      ) : null}
      <TextField label="What for?" placeholder="e.g. Rice and canned goods" {...form.text('description')} />
    </FormDialog>
  );
}

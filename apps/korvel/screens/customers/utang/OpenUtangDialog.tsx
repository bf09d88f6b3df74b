import { Namesakes, useNamesakes } from '@/apps/korvel/components/customers/Namesakes';
import { PhoneField } from '@/apps/korvel/components/customers/PhoneField';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { CreditAccount } from '@/apps/korvel/offline/customers/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { readAmount } from '@/platform/values/money';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { UtangDefaults } from './UtangDefaults';

export interface OpenUtangDialogProps {
  branch: BranchScope;
  userId?: string;
  /** Somebody who was looked for in vain. */
  name?: string;
  onOpened: (account: CreditAccount) => void;
  onClose: () => void;
}

/** Somebody who buys on utang for the first time, or who stood in the old notebook. */
export function OpenUtangDialog({ branch, userId, name = '', onOpened, onClose }: OpenUtangDialogProps) {
  const maySetLimit = useCan('credit.edit');
  const personOf = (typed: { customerName: string; customerPhone: string; hasNoPhone: boolean }) => ({
    ...branch,
    customerName: typed.customerName,
    phone: typed.hasNoPhone ? undefined : typed.customerPhone,
  });
  const form = useForm({
    start: { customerName: name, customerPhone: '', hasNoPhone: false, limit: '', customerId: '' },
    check: ({ customerName, customerPhone, hasNoPhone, limit }) => ({
      customerName: customerName.trim() ? undefined : 'Enter the customer name.',
      customerPhone:
        hasNoPhone || isPhoneNumber(customerPhone)
          ? undefined
          : "Enter the customer's current phone number for Utang reminders.",
      limit: !limit.trim() || readAmount(limit) > 0 ? undefined : 'Enter a valid credit limit.',
    }),
    async save(values) {
      const { customerName, limit } = values;
      const customerId = values.customerId || undefined;
      if (!customerId && (await customerService.findNamesakes(personOf(values))).length > 0) {
        throw new WrongFields<typeof values>({ customerName: 'Choose them below, or tell them apart.' });
      }
      const customerPhone = personOf(values).phone;
      const creditLimit = limit.trim() ? readAmount(limit) : undefined;
      const terms = { customerId, customerName, customerPhone, creditLimit, createdBy: userId };
      onOpened(await creditService.openAccount({ ...branch, ...terms }));
    },
    failedTitle: 'The account was not opened',
  });
  const { values } = form;
  const namesakes = useNamesakes(personOf(values));
  return (
    <FormDialog
      form={form}
      title="New utang account"
      subtitle="Somebody who is on file already is found by phone or name."
      onClose={onClose}
      alwaysFloating
      preferredHeight={520}
      saveLabel="Open account"
    >
      <TextField
        label="Customer name"
        autoFocus
        autoCapitalize="words"
        {...form.text('customerName')}
        onChangeText={(customerName) => form.change({ customerName, customerId: '' })}
      />
      <Namesakes
        people={values.customerId ? [] : namesakes}
        onChoose={({ id: customerId, customerName, phone: customerPhone = '' }) =>
          form.change({ customerId, customerName, customerPhone, hasNoPhone: !customerPhone })
        }
      />
      <PhoneField
        {...form.text('customerPhone')}
        hasNone={values.hasNoPhone}
        onHasNone={(hasNoPhone) => form.change({ hasNoPhone })}
      />
      {maySetLimit ? (
        <MoneyField label="Most that may be owed" placeholder="As usual" {...form.text('limit')} />
      ) : null}
      <UtangDefaults branch={branch} />
    </FormDialog>
  );
}

import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { CreditSettings } from '@/apps/korvel/offline/customers/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, writeAmount } from '@/platform/values/money';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';

/** How much somebody may owe who buys on utang for the first time, and the way to change that. */
export function UtangDefaults({ branch }: { branch: BranchScope }) {
  const mayChange = useCan('credit.edit');
  const [isOpen, setOpen] = useState(false);
  const { value: settings } = useLoaded({
    of: branch,
    domains: ['credit'],
    load: () => creditService.getSettings(branch),
  });
  if (!settings || !mayChange) return null;
  const { defaultCreditLimit, creditTermDays } = settings;
  return (
    <>
      <KitButton
        label={fillText('New accounts: up to {limit}, {days} days', {
          limit: formatPeso(defaultCreditLimit),
          days: creditTermDays,
        })}
        tone="quiet"
        compact
        onPress={() => setOpen(true)}
      />
      {isOpen ? <DefaultsDialog branch={branch} settings={settings} onClose={() => setOpen(false)} /> : null}
    </>
  );
}

interface DefaultsDialogProps {
  branch: BranchScope;
  settings: CreditSettings;
  onClose: () => void;
}

function DefaultsDialog({ branch, settings, onClose }: DefaultsDialogProps) {
  const form = useForm({
    start: { limit: writeAmount(settings.defaultCreditLimit), days: String(settings.creditTermDays) },
    check: ({ limit, days }) => ({
      limit: limit.trim() && readAmount(limit) >= 0 ? undefined : 'Enter a valid credit limit.',
      days: Math.floor(readAmount(days)) >= 1 ? undefined : 'Enter at least one day.',
    }),
    save: ({ limit, days }) =>
      creditService.saveSettings(branch, {
        defaultCreditLimit: readAmount(limit),
        creditTermDays: Math.floor(readAmount(days)),
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title="New utang accounts"
      subtitle="Accounts that are open keep their own limit."
      onClose={onClose}
      alwaysFloating
      preferredHeight={340}
      saveLabel="Save"
    >
      <MoneyField label="Most that may be owed" {...form.text('limit')} />
      <TextField label="Days until it is due" inputMode="numeric" selectTextOnFocus {...form.text('days')} />
    </FormDialog>
  );
}

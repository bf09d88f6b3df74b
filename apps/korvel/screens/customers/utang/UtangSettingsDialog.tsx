import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { CreditSettings } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { settingsOf } from '@/apps/korvel/services/customers/creditBook';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import {
  PLACEHOLDERS,
  remindersOf,
  renderUtangTemplate,
} from '@/apps/korvel/services/customers/utangMessages';
import { businessDateIn } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { MoneyField } from '@/ui/forms/MoneyField';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

export interface UtangSettingsDialogProps {
  branch: BranchScope;
  onClose: () => void;
}

/** Sets what new accounts begin with, and the words of the reminders. */
export function UtangSettingsDialog({ branch, onClose }: UtangSettingsDialogProps) {
  const { value: settings } = useLoaded({
    of: branch,
    domains: ['credit'],
    load: () => settingsOf(branch),
  });
  return settings ? <SettingsForm branch={branch} settings={settings} onClose={onClose} /> : null;
}

const startOf = (settings: CreditSettings) => ({
  limit: writeAmount(settings.defaultCreditLimit),
  days: String(settings.creditTermDays),
  lateFee: writeAmount(settings.lateFeePercent),
  ...remindersOf(settings),
});

function SettingsForm({
  branch,
  settings,
  onClose,
}: UtangSettingsDialogProps & { settings: CreditSettings }) {
  const { businessName } = useBusinessWorkspace();
  const empty = 'SMS message, email subject, and email message cannot be empty.';
  const form = useForm({
    start: startOf(settings),
    check: ({ limit, days, lateFee, sms, subject, email }) => ({
      limit: limit.trim() && readAmount(limit) >= 0 ? undefined : 'Enter a valid default credit limit.',
      days: Math.floor(readAmount(days)) >= 1 ? undefined : 'Credit term must be at least 1 day.',
      lateFee: readAmount(lateFee) >= 0 ? undefined : 'Enter a number like 2 or 2.5.',
      sms: sms.trim() ? undefined : empty,
      subject: subject.trim() ? undefined : empty,
      email: email.trim() ? undefined : empty,
    }),
    latest: () => startOf(settings),
    save: ({ limit, days, lateFee, sms, subject, email }) =>
      creditService.saveSettings(branch, {
        defaultCreditLimit: readAmount(limit),
        creditTermDays: Math.floor(readAmount(days)),
        lateFeePercent: readAmount(lateFee),
        smsReminderTemplate: sms.trim(),
        emailReminderSubject: subject.trim(),
        emailReminderTemplate: email.trim(),
      }),
    onSaved: onClose,
  });
  const sample = {
    id: '',
    customerName: 'Rosa Dela Cruz',
    balance: 250,
    dueDate: businessDateIn(Math.max(1, Math.floor(readAmount(form.values.days)) || 1)),
  };
  return (
    <FormDialog
      form={form}
      title="Reminder Setup"
      subtitle="Accounts that are open keep their own limit."
      onClose={onClose}
      maxWidth={560}
      saveLabel="Save"
    >
      <SideBySide>
        <MoneyField label="Most that may be owed" {...form.text('limit')} />
        <TextField
          label="Days until it is due"
          inputMode="numeric"
          selectTextOnFocus
          {...form.text('days')}
        />
      </SideBySide>
      <TextField
        label="Late fee in percent"
        inputMode="decimal"
        selectTextOnFocus
        hint="To remember what was agreed: nothing is added to a debt by itself."
        {...form.text('lateFee')}
      />
      <TextField
        label="Text message"
        multiline
        hint={fillText('These are filled in: {names}', { names: PLACEHOLDERS })}
        {...form.longText('sms')}
      />
      <KitSectionCard title="This is what they read">
        <AppText translate={false}>{renderUtangTemplate(form.values.sms, sample, businessName)}</AppText>
      </KitSectionCard>
      <TextField label="Subject of the email" {...form.text('subject')} />
      <TextField label="Email" multiline {...form.longText('email')} />
    </FormDialog>
  );
}

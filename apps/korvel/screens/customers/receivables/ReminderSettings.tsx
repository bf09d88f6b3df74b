import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ReceivableReminderPreference } from '@/apps/korvel/services/quotations/quotationStores';
import { plenboReceivableReminderPreferenceService } from '@/apps/korvel/services/quotations/receivables/remindCustomer';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';

interface ReminderSettingsProps {
  branch: BranchScope;
  onClose: () => void;
}

/** When the bell names who has to pay on account. */
export function ReminderSettings(props: ReminderSettingsProps) {
  const { value } = useLoaded({
    of: props.branch,
    load: () => plenboReceivableReminderPreferenceService.load(props.branch),
  });
  return value ? <Settings {...props} known={value} /> : null;
}

function Settings({
  branch,
  known,
  onClose,
}: ReminderSettingsProps & { known: ReceivableReminderPreference }) {
  const form = useForm({
    start: {
      isOn: known.automaticText || known.automaticEmail,
      days: String(known.daysBeforeDue),
    },
    check: ({ days }) => ({
      days: /^\d{1,3}$/.test(days.trim()) ? undefined : 'Enter a whole number of days.',
    }),
    save: ({ isOn, days }) =>
      plenboReceivableReminderPreferenceService.save(branch, {
        automaticText: isOn,
        automaticEmail: isOn && known.automaticEmail,
        daysBeforeDue: Number(days),
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Reminders" onClose={onClose} alwaysFloating saveLabel="Save">
      <CheckRow
        label="Remind on days of our own"
        checked={form.values.isOn}
        onChange={(isOn) => form.change({ isOn })}
      />
      {form.values.isOn ? (
        <TextField label="Days before the due date" inputMode="numeric" {...form.text('days')} />
      ) : null}
      <AppText muted>
        The bell names who has to pay. You send the text or email yourself: nothing leaves by itself.
      </AppText>
    </FormDialog>
  );
}

import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ClockTime, Day } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { listProviders } from '@/apps/korvel/services/clinic/providers';
import { blockTime } from '@/apps/korvel/services/clinic/schedule';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { SideBySide } from '@/ui/forms/SideBySide';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';

export interface BlockStart {
  date: Day;
  startTime?: ClockTime;
  endTime?: ClockTime;
}

interface BlockHoursFormProps {
  branch: BranchScope;
  start: BlockStart;
  onClose: () => void;
}

const EVERYBODY = 'all';

export function BlockHoursForm({ branch, start, onClose }: BlockHoursFormProps) {
  const { value: providers = [] } = useLoaded({
    of: branch,
    domains: ['clinic'],
    load: () => listProviders(branch, { active: true }),
  });
  const form = useForm({
    start: { startTime: '12:00', endTime: '13:00', providerId: EVERYBODY, reason: '', ...start },
    save({ providerId, ...values }) {
      const provider = providers.find(({ id }) => id === providerId);
      return blockTime({
        ...branch,
        ...values,
        providerId: provider?.id,
        providerName: provider?.displayName,
      });
    },
    onSaved: onClose,
    failedTitle: 'Blocked time not saved',
  });
  return (
    <FormDialog
      form={form}
      title="Block clinic hours"
      subtitle="Prevent booking for every provider or one selected provider."
      saveLabel="Save blocked hours"
      onClose={onClose}
    >
      <DateInput label="Blocked date" required allowClear={false} {...form.choice('date')} />
      <SideBySide>
        <TimeDropdown label="Starts" compact allowClear={false} {...form.choice('startTime')} />
        <TimeDropdown label="Ends" compact allowClear={false} {...form.choice('endTime')} />
      </SideBySide>
      <AdaptiveOptionSelector
        label="Who is unavailable?"
        options={[
          { key: EVERYBODY, label: 'All providers', description: 'Close this time for the clinic' },
          ...providers.map(({ id, displayName, title }) => ({
            key: id,
            label: displayName,
            isName: true,
            description: title,
          })),
        ]}
        {...form.selection('providerId')}
      />
      <TextField label="Reason, e.g. lunch, meeting, leave" {...form.text('reason')} />
    </FormDialog>
  );
}

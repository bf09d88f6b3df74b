import { useState } from 'react';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import type { LeaveType } from '@/apps/korvel/offline/employees/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { hrService } from '@/apps/korvel/services/employees/hrService';
import { fillText } from '@/platform/values/filledText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface LeaveTypesProps {
  branch: BranchScope;
  types: readonly LeaveType[];
  onClose: () => void;
}

/** The kinds of leave that people may ask for, each with its days a year. The first one is entered at once. */
export function LeaveTypes({ branch, types, onClose }: LeaveTypesProps) {
  const say = useVisibleText();
  const [open, setOpen] = useState<LeaveType | 'new' | undefined>(types.length === 0 ? 'new' : undefined);
  const [isFirst] = useState(types.length === 0);
  if (open) {
    return (
      <LeaveTypeForm
        branch={branch}
        type={open === 'new' ? undefined : open}
        onClose={isFirst ? onClose : () => setOpen(undefined)}
      />
    );
  }
  return (
    <DetailsDialog title="Kinds of leave" onClose={onClose}>
      {types.map((type) => (
        <KitListRow
          key={type.id}
          translate={false}
          title={type.name}
          subtitle={[
            say(fillText('{count} days a year', { count: type.annualAllowance })),
            say(type.paid ? 'With pay' : 'Without pay'),
          ].join(' · ')}
          onPress={() => setOpen(type)}
        />
      ))}
      <KitButton label="New kind of leave" tone="secondary" onPress={() => setOpen('new')} />
    </DetailsDialog>
  );
}

interface LeaveTypeFormProps {
  branch: BranchScope;
  type?: LeaveType;
  onClose: () => void;
}

function LeaveTypeForm({ branch, type, onClose }: LeaveTypeFormProps) {
  const form = useForm({
    start: {
      name: type?.name ?? '',
      annualAllowance: String(type?.annualAllowance ?? 5),
      paid: type?.paid ?? true,
    },
    check: ({ name, annualAllowance }) => ({
      name: name.trim() ? undefined : 'Enter a concise leave type name.',
      annualAllowance: /^\d{1,3}(\.5)?$/.test(annualAllowance.trim()) ? undefined : 'Enter the days a year.',
    }),
    save: ({ name, annualAllowance, paid }) =>
      hrService.saveLeaveType({
        ...branch,
        ...type,
        name: name.trim(),
        annualAllowance: Number(annualAllowance),
        paid,
        active: true,
      }),
    onSaved: onClose,
  });
  return (
    <FormDialog
      form={form}
      title={type ? 'Kind of leave' : 'New kind of leave'}
      onClose={onClose}
      maxWidth={420}
      saveLabel="Save"
    >
      <TextField label="Name" placeholder="Sick leave" autoFocus={!type} {...form.text('name')} />
      <TextField label="Days a year" inputMode="decimal" {...form.text('annualAllowance')} />
      <CheckRow label="With pay" checked={form.values.paid} onChange={(paid) => form.change({ paid })} />
      {type ? (
        <RemovalButton
          label="Remove this kind"
          title={fillText('Remove {tag}?', { tag: type.name })}
          confirmLabel="Remove"
          failedTitle="This was not saved."
          remove={() => hrService.saveLeaveType({ ...type, active: false })}
          onRemoved={onClose}
        />
      ) : null}
    </FormDialog>
  );
}

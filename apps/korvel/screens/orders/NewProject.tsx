import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { projectService } from '@/apps/korvel/services/hardware/projectService';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';

const NEXT = 'Choose it at the till when something is sold for it.';

/** A building job, before anything is bought for it. */
export function NewProject({ branch, onClose }: { branch: BranchScope; onClose: () => void }) {
  const form = useForm({
    start: { name: '', customerName: '' },
    check: ({ name }) => ({ name: name.trim() ? undefined : 'Enter a project name.' }),
    async save({ name, customerName }) {
      await projectService.create({ ...branch, name, customerName: customerName.trim() || undefined });
      // The list behind this shows what was sold for projects: of a new one, nothing.
      void notify(fillText('“{name}” is saved', { name: name.trim() }), NEXT);
    },
    onSaved: onClose,
    failedTitle: 'Project not saved',
  });
  return (
    <FormDialog form={form} title="New Project" saveLabel="Save project" onClose={onClose} alwaysFloating>
      <TextField label="Project name" autoFocus maxLength={120} {...form.text('name')} />
      <TextField label="Customer (optional)" maxLength={120} {...form.text('customerName')} />
      <AppText muted>{NEXT}</AppText>
    </FormDialog>
  );
}

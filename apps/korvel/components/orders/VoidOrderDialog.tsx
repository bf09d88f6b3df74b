import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { VoidReason } from '@/apps/korvel/components/pos/completion/VoidReason';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { PaidStays } from './PaidStays';

const REASONS = ['Customer request', 'Moved to another day', 'Entered twice', 'Out of stock'];

interface VoidOrderDialogProps {
  title: string;
  /** For what is cancelled: a dish, a quotation. */
  saveLabel?: string;
  reasons?: readonly string[];
  branch: BranchScope;
  number: string;
  paid: number;
  onVoid: (reason: string, by: string) => Promise<unknown>;
  onClose: () => void;
}

/** Nothing that a customer has ordered is given up without saying why. */
export function VoidOrderDialog({
  title,
  saveLabel = 'Void',
  reasons = REASONS,
  branch,
  number,
  paid,
  onVoid,
  onClose,
}: VoidOrderDialogProps) {
  const gate = useOwnerPinGate(branch);
  const form = useForm({
    start: { reason: '' },
    check: ({ reason }) => ({ reason: reason.trim() ? undefined : 'Enter a void reason.' }),
    async save({ reason }) {
      const approval = await gate.approveVoid('order', { detail: number });
      if (!approval) return;
      await onVoid(reason.trim(), approval.by);
      onClose();
    },
    failedTitle: 'Nothing was changed',
  });
  return (
    <FormDialog
      form={form}
      title={title}
      subtitle={number}
      saveLabel={saveLabel}
      isDestructive
      onClose={onClose}
    >
      <PaidStays amount={paid} />
      <VoidReason reasons={reasons} {...form.longText('reason')} />
      {gate.pinPromptElement}
    </FormDialog>
  );
}

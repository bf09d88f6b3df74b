import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { PurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { TextField } from '@/ui/forms/TextField';

export function NotesDialog({ po, onClose }: { po: PurchaseOrder; onClose: () => void }) {
  const form = useForm({
    start: { notes: po.notes ?? '' },
    save: ({ notes }) => purchaseOrderService.addNotes(po.id, notes),
    failedTitle: 'The notes were not saved.',
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Notes" subtitle={po.poNumber} saveLabel="Save notes" onClose={onClose}>
      <TextField
        aria-label="Notes"
        placeholder="Call before delivering, where to unload…"
        multiline
        {...form.longText('notes')}
      />
    </FormDialog>
  );
}

import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { TextField } from '@/ui/forms/TextField';

interface MoveTableProps {
  order: OrderRef;
  tableLabel?: string;
  onMoved: () => void;
  onClose: () => void;
}

/** The guests sit elsewhere. The kitchen's ticket says so, too. */
export function MoveTable({ order, tableLabel = '', onMoved, onClose }: MoveTableProps) {
  const form = useForm({
    start: { table: '' },
    check: ({ table }) => ({ table: table.trim() ? undefined : 'Enter the new table.' }),
    save: ({ table }) =>
      verticalPosService.updateOrderDetails({ ...order, details: { tableLabel: table.trim() } }),
    onSaved: onMoved,
    failedTitle: 'The table was not changed',
  });
  return (
    <FormDialog
      form={form}
      title="Move to another table"
      subtitle={tableLabel}
      saveLabel="Move"
      onClose={onClose}
      alwaysFloating
      preferredHeight={260}
    >
      <TextField label="Table / counter" autoFocus {...form.text('table')} />
    </FormDialog>
  );
}

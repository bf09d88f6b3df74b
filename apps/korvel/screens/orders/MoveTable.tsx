import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { askAboutTable } from '@/apps/korvel/components/pos/askAboutTable';
import { TableNumbers } from '@/apps/korvel/components/pos/checkout/TableNumbers';
import type { OrderRef } from '@/apps/korvel/services/orders/changeOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { billAtTable } from '@/apps/korvel/services/preparation/tablesTaken';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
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
    async save({ table }) {
      const tableLabel = table.trim();
      const other = await billAtTable(order, { tableLabel }, order.orderId);
      if (other && !(await askAboutTable(other))) {
        throw new WrongFields({ table: 'Others have an open bill there.' });
      }
      await verticalPosService.updateOrderDetails({ ...order, details: { tableLabel } });
    },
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
    >
      <TableNumbers scope={order} selected={form.values.table} onSelect={(table) => form.change({ table })} />
      <TextField label="Table / counter" {...form.text('table')} />
    </FormDialog>
  );
}

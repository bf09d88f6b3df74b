import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { OrderType } from '@/apps/korvel/offline/pos/types';
import type { RowOfOrder } from '@/apps/korvel/services/orders/rows/orderRow';
import { type BulkEdit, editRows } from '@/apps/korvel/services/orders/rows/rowActs';
import { orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { DateInput } from '@/ui/forms/DateInput';

const STATUSES = [
  { id: 'draft', label: 'Pending' },
  { id: 'ready', label: 'Ready' },
  { id: 'completed', label: 'Completed' },
];

interface BulkEditFormProps {
  rows: readonly RowOfOrder[];
  onEdited: () => void;
  onClose: () => void;
}

/**
 * Changes what several orders of one list can share: how they are served, or their day. What is left open
 * stays as it is.
 */
export function BulkEditForm({ rows, onEdited, onClose }: BulkEditFormProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const source = rows[0]?.source ?? 'bill';
  const form = useForm({
    start: { orderType: '', status: '', date: '' },
    async save({ orderType, status, date }) {
      if (!orderType && !status && !date) throw new UserActionError('Choose what to change first.');
      const edit: BulkEdit = {
        orderType: (orderType || undefined) as OrderType | undefined,
        status: (status || undefined) as BulkEdit['status'],
        date: date || undefined,
      };
      const failed = await editRows({ businessId, branchId }, rows, edit);
      if (failed.length === 0) return;
      throw new UserActionError(
        joinSentences(
          failed.map(({ row, message }) => fillText('{number}: {message}', { number: row.number, message })),
        ),
      );
    },
    onSaved: onEdited,
    failedTitle: 'Some records were not changed',
  });
  const { orderType, status, date } = form.values;
  return (
    <FormDialog
      form={form}
      title={fillText('Bulk Edit {count} Records', { count: rows.length })}
      saveLabel="Apply Changes"
      onClose={onClose}
      alwaysFloating
    >
      {source === 'bill' ? (
        <PaymentSelectorShell
          methods={orderTypesOf(vertical.id)}
          selected={orderType}
          onSelect={(id) => form.change({ orderType: id })}
        />
      ) : null}
      {source === 'bill' ? null : (
        <PaymentSelectorShell
          methods={STATUSES}
          selected={status}
          onSelect={(id) => form.change({ status: id })}
        />
      )}
      {source === 'bill' ? null : (
        <DateInput
          label={source === 'catering' ? 'New event date' : 'New ready date'}
          value={date}
          onChange={(next) => form.change({ date: next })}
        />
      )}
    </FormDialog>
  );
}

import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { deleteQueuedFiles } from '@/apps/korvel/services/printing/receiptProof';
import { fillText } from '@/platform/values/filledText';

interface DeleteFilesProps {
  businessId: string;
  /** Absent: all that wait, which are that many. */
  entryId?: string;
  count?: number;
}

/** Lets go what has waited in the cleanup queue. */
export function DeleteFiles({ businessId, entryId, count = 1 }: DeleteFilesProps) {
  if (!useCan('settings.manage')) return null;
  return (
    <RemovalButton
      label={entryId || count === 1 ? 'Delete this file' : fillText('Delete all {count}', { count })}
      title="Delete for good?"
      message="Their pictures cannot be brought back. The sales and their receipts stay."
      confirmLabel="Delete"
      failedTitle="The files could not be deleted."
      remove={() => deleteQueuedFiles(businessId, entryId)}
    />
  );
}

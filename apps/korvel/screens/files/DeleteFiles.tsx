import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { deleteQueuedFiles } from '@/apps/korvel/services/printing/receiptProof';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface DeleteFilesProps {
  businessId: string;
  /** Absent: all that wait, which are that many. */
  entryId?: string;
  count?: number;
}

/** Lets go what has waited in the cleanup queue. */
export function DeleteFiles({ businessId, entryId, count = 1 }: DeleteFilesProps) {
  const { action, act } = useAction<'delete'>(sayFailure('The files could not be deleted.'));
  if (!useCan('settings.manage')) return null;
  const remove = async () => {
    const isSure = await confirm({
      title: 'Delete for good?',
      message: 'Their pictures cannot be brought back. The sales and their receipts stay.',
      confirmLabel: 'Delete',
      destructive: true,
    });
    if (isSure) await deleteQueuedFiles(businessId, entryId);
  };
  return (
    <KitButton
      compact
      tone="secondary"
      accent={colors.danger}
      label={entryId || count === 1 ? 'Delete this file' : fillText('Delete all {count}', { count })}
      busy={action === 'delete'}
      onPress={() => act('delete', remove)}
    />
  );
}

import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { confirm } from '@/platform/device/dialogs';
import { useAction } from '@/ui/useAction';

interface Deletion {
  title: string;
  message: string;
  failedTitle: string;
  remove: () => Promise<unknown>;
  onDeleted: () => void;
}

/** Asks first: what is deleted is gone on all devices. */
export function useDeletion({ title, message, failedTitle, remove, onDeleted }: Deletion) {
  const { action, act } = useAction<'delete'>(sayFailure(failedTitle));
  const ask = () =>
    act('delete', async () => {
      if (!(await confirm({ title, message, confirmLabel: 'Delete', destructive: true }))) return;
      await remove();
      onDeleted();
    });
  return { isDeleting: action !== null, ask };
}

import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { confirm } from '@/platform/device/dialogs';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

interface ArchiveButtonProps {
  /** What is asked first. */
  title: string;
  message: string;
  failedTitle: string;
  disabled?: boolean;
  archive: () => Promise<unknown>;
  onArchived: () => void;
}

/** Beside the button that saves: takes away what the form is about. */
export function ArchiveButton({
  title,
  message,
  failedTitle,
  disabled,
  archive,
  onArchived,
}: ArchiveButtonProps) {
  const { action, act } = useAction<'archive'>(sayFailure(failedTitle));
  const ask = () =>
    act('archive', async () => {
      if (!(await confirm({ title, message, confirmLabel: 'Archive', destructive: true }))) return;
      await archive();
      onArchived();
    });
  return <KitButton tone="quiet" label="Archive" busy={action !== null} disabled={disabled} onPress={ask} />;
}

import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

interface ArchiveButtonProps extends Pick<KitButtonProps, 'accent' | 'compact' | 'disabled' | 'style'> {
  /** What is asked first. */
  title: string;
  message: string;
  failedTitle: string;
  archive: () => Promise<unknown>;
  onArchived: () => void;
}

/** Beside the button that saves: takes away what the form is about. */
export function ArchiveButton({
  title,
  message,
  failedTitle,
  archive,
  onArchived,
  ...look
}: ArchiveButtonProps) {
  const { action, act } = useAction<'archive'>(sayFailure(failedTitle));
  const ask = () =>
    act('archive', async () => {
      if (!(await confirm({ title, message, confirmLabel: 'Archive', destructive: true }))) return;
      await archive();
      onArchived();
    });
  return <KitButton tone="quiet" label="Archive" busy={action !== null} onPress={ask} {...look} />;
}

interface ArchiveGoodsButtonProps extends Omit<ArchiveButtonProps, 'title' | 'message' | 'failedTitle'> {
  name: string;
}

/** Takes a product, a size or a dish off the shelf. It can be sold again from the archived products. */
export const ArchiveGoodsButton = ({ name, ...rest }: ArchiveGoodsButtonProps) => (
  <ArchiveButton
    title="Archive product?"
    message={fillText('"{name}" will be hidden from the POS but not deleted.', { name })}
    failedTitle="Could not archive product."
    {...rest}
  />
);

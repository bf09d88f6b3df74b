import { type Removal, useRemoval } from '@/apps/korvel/components/forms/useRemoval';
import { fillText } from '@/platform/values/filledText';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';

type ArchiveButtonProps = Removal & Pick<KitButtonProps, 'accent' | 'compact' | 'disabled' | 'style'>;

/** A button beside the one that saves. It takes away what the form is about. */
export function ArchiveButton({
  title,
  message,
  failedTitle,
  remove,
  onRemoved,
  ...look
}: ArchiveButtonProps) {
  const { isBusy, ask } = useRemoval('Archive', { title, message, failedTitle, remove, onRemoved });
  return <KitButton tone="quiet" label="Archive" busy={isBusy} onPress={ask} {...look} />;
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

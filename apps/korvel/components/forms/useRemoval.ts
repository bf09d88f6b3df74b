import { confirm } from '@/platform/device/dialogs';
import { useAction } from '@/ui/useAction';
import { sayFailure } from './sayFailure';

export interface Removal {
  title: string;
  /** Asked for once somebody is about to: what it says may depend on what has happened since. */
  message?: string | (() => Promise<string>);
  /** In place of "Cancel". */
  cancelLabel?: string;
  failedTitle: string;
  remove: () => Promise<unknown>;
  onRemoved?: () => void;
}

/** Whatever somebody has entered is taken away by this: it asks first, and what is gone is gone on all devices. */
export function useRemoval(
  confirmLabel: string,
  { title, message, cancelLabel, failedTitle, remove, onRemoved }: Removal,
) {
  const { action, act } = useAction<'remove'>(sayFailure(failedTitle));
  const ask = () =>
    act('remove', async () => {
      const told = typeof message === 'function' ? await message() : message;
      if (!(await confirm({ title, message: told, confirmLabel, cancelLabel, destructive: true }))) return;
      await remove();
      onRemoved?.();
    });
  return { isBusy: action !== null, ask };
}

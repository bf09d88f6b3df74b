import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { verifyInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { NewPinForm } from './NewPinForm';

export interface OwnerPinFormProps {
  /** What it is good for, where that is not what an owner thinks of. */
  hint?: string;
  onSaved: () => void;
  onClose: () => void;
}

/** The PIN of a branch, which guards whatever its owner has reserved. */
export function OwnerPinForm({
  hint = 'It opens what only you may do: the way back from Cashier View, past hours, voids.',
  onSaved,
  onClose,
}: OwnerPinFormProps) {
  const session = useVerifiedKorvelSession();
  async function save(pin: string) {
    if ((await verifyInventoryResetPin(pin)).authorized) {
      throw new UserActionError('Void PIN must be different from the inventory reset PIN.');
    }
    await setVoidPin(pin, session ?? undefined);
  }
  return (
    <NewPinForm
      title="Owner PIN"
      subtitle={session?.branchName}
      hint={hint}
      save={save}
      onSaved={onSaved}
      onClose={onClose}
    />
  );
}

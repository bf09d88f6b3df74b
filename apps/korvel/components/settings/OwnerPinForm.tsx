import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { verifyInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { hasVoidPin, setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { NewPinForm } from './NewPinForm';

export interface OwnerPinFormProps {
  /** Says what the PIN is good for, where that is not what an owner thinks of. */
  hint?: string;
  onSaved: () => void;
  onClose: () => void;
}

/** Asks an owner for a first PIN who has just let somebody in, and would not think of one. */
export const FirstOwnerPinForm = (props: Omit<OwnerPinFormProps, 'hint'>) => (
  <OwnerPinForm
    {...props}
    hint="Your staff need it from you for voids and refunds, and it keeps them from opening your business as you."
  />
);

/** The PIN of a branch, which guards whatever its owner has reserved. */
export function OwnerPinForm({
  hint = 'It opens what only you may do: the way back from Cashier View, past hours, voids.',
  onSaved,
  onClose,
}: OwnerPinFormProps) {
  const session = useVerifiedKorvelSession();
  const { value: hasPin } = useLoaded({
    of: session?.branchId,
    load: () => hasVoidPin(session ?? undefined),
  });
  async function save(pin: string, current: string) {
    if ((await verifyInventoryResetPin(pin)).authorized) {
      throw new WrongFields({ pin: 'Owner PIN must be different from the inventory reset PIN.' });
    }
    await setVoidPin(pin, session ?? undefined, current);
  }
  return (
    <NewPinForm
      title="Owner PIN"
      subtitle={session?.branchName}
      hint={hint}
      save={save}
      asksForCurrent={hasPin}
      onSaved={onSaved}
      onClose={onClose}
    />
  );
}

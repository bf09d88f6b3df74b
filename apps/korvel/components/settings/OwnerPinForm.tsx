import { type ReactNode, useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { canProveOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { keepRecoveryCode, newRecoveryCode } from '@/apps/korvel/services/session/login/recoveryCode';
import { verifyInventoryResetPin } from '@/apps/korvel/services/settings/inventoryResetPinService';
import { hasVoidPin, setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { NewPinForm } from './NewPinForm';

export interface OwnerPinFormProps {
  /** Says what the PIN is good for, where that is not what an owner thinks of. */
  hint?: string;
  onSaved: () => void;
  onClose: () => void;
}

export interface OwnerPinFirstProps {
  branch: BranchScope;
  isOwner: boolean;
  /** The form in which an employee types a PIN. */
  children: ReactNode;
}

/**
 * Asks an owner who has no PIN for one before they let somebody in: they would not think of it, and afterwards the device is in the
 * employee's hands.
 */
export function OwnerPinFirst({ branch, isOwner, children }: OwnerPinFirstProps) {
  const { value: hasPin } = useLoaded({ of: branch.branchId, load: () => hasVoidPin() });
  const [isOwnersTurn, setOwnersTurn] = useState(
    isOwner && !isPractice(branch.businessId) ? undefined : false,
  );
  if (isOwnersTurn === undefined) {
    if (hasPin !== undefined) setOwnersTurn(!hasPin);
    return null;
  }
  if (!isOwnersTurn) return children;
  const next = () => setOwnersTurn(false);
  return (
    <OwnerPinForm
      hint="Your staff need it from you for voids and refunds, and it keeps them from opening your business as you."
      onSaved={next}
      onClose={next}
    />
  );
}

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
  const { value: hasPassword = true } = useLoaded({ of: session?.userId, load: canProveOwnPassword });
  const needsCode = session?.role === 'owner' && !hasPassword;
  const [code] = useState(newRecoveryCode);
  async function save(pin: string, current: string) {
    if ((await verifyInventoryResetPin(pin)).authorized) {
      throw new WrongFields({ pin: 'Owner PIN must be different from the inventory reset PIN.' });
    }
    await setVoidPin(pin, session ?? undefined, current);
    if (session && needsCode) await keepRecoveryCode(session.businessId, code);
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
    >
      {needsCode ? (
        <>
          <AppText muted>
            Write this recovery code down, and keep it at home. If you forget the PIN, it opens your business
            on this device.
          </AppText>
          <AppText translate={false} selectable variant="title">
            {code}
          </AppText>
        </>
      ) : null}
    </NewPinForm>
  );
}

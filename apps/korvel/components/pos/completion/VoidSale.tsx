import { useState } from 'react';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { useAction } from '@/ui/useAction';
import { ManagerPinView } from './ManagerPinView';
import { VoidSaleForm } from './VoidSaleForm';

export interface VoidSaleProps {
  sale: SaleTransaction;
  onVoid: (reason: string, authorizedBy: string) => Promise<unknown>;
  onVoided: () => void;
  onBack: () => void;
}

/** Asks why a sale is voided, and for the PIN that allows it. */
export function VoidSale({ sale, onVoid, onVoided, onBack }: VoidSaleProps) {
  const [reason, setReason] = useState('');
  const [isExplained, setExplained] = useState(false);
  const { action, act } = useAction<'void'>();

  const voidSale = (authorizedBy: string) =>
    act('void', async () => {
      try {
        await onVoid(reason.trim(), authorizedBy);
        onVoided();
      } catch (error) {
        const message = error instanceof UserActionError ? error.message : 'Failed to void transaction.';
        await notify('Error', message);
      }
    });

  const asked = { sale, reason, isVoiding: action !== null };
  return isExplained ? (
    <ManagerPinView {...asked} onAuthorized={voidSale} onBack={() => setExplained(false)} />
  ) : (
    <VoidSaleForm {...asked} onReason={setReason} onContinue={() => setExplained(true)} onClose={onBack} />
  );
}

import { useState } from 'react';
import type { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { DraftPayment } from '@/apps/korvel/offline/pos/records';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { type SalePlace, settleCounterSale, voidCounterSale } from '@/apps/korvel/services/pos/counterSale';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { useAction } from '@/ui/useAction';

/** From a full cart to a stored sale, and to the next customer. */
export function useCounterSale(cart: ReturnType<typeof usePosLocalState>, place: SalePlace) {
  const [completed, setCompleted] = useState<{ sale: SaleTransaction; tendered: number }>();
  const [error, setError] = useState<UserFacingError>();
  const { action, act } = useAction<'complete'>();

  const complete = (payment: DraftPayment, tendered: number) =>
    act('complete', async () => {
      const draft = cart.prepareTransaction([payment]);
      if (!draft) return;
      setError(undefined);
      await cart.pausePersistence();
      try {
        const sale = await settleCounterSale(draft, place);
        cart.commitTransaction(sale);
        setCompleted({ sale, tendered });
      } catch (failure) {
        setError(classifyUserFacingError(failure, 'The sale was not completed'));
      } finally {
        cart.resumePersistence();
      }
    });

  return {
    completed,
    error,
    isCompleting: action !== null,
    complete,
    dismissError: () => setError(undefined),
    startNext: () => setCompleted(undefined),
    async voidCompleted(reason: string, authorizedBy: string) {
      if (!completed) return;
      setCompleted({ ...completed, sale: await voidCounterSale(completed.sale, reason, authorizedBy) });
    },
  };
}

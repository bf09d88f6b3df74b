import { useRef, useState } from 'react';
import type { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { type SalePlace, settleCounterSale } from '@/apps/korvel/services/pos/counterSale';
import type { ReadyPayment } from '@/apps/korvel/services/pos/paymentEntry';
import { dispatchSaleHardware } from '@/apps/korvel/services/printing/receiptPrinting';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoney } from '@/platform/money';
import { useAction } from '@/ui/useAction';

interface CompletedSale {
  sale: SaleTransaction;
  tendered: number;
  /** What the printer and the drawer have to say. */
  hardwareStatus?: string;
}

/** From a full cart to a stored sale, and to the next customer. */
export function useCounterSale(
  cart: ReturnType<typeof usePosLocalState>,
  place: SalePlace,
  /** The last question before a sale is stored. */
  mayComplete: () => Promise<boolean>,
) {
  const [completed, setCompleted] = useState<CompletedSale>();
  const [error, setError] = useState<UserFacingError>();
  const { action, act } = useAction<'complete'>();
  const settling = useRef<Promise<unknown>>(Promise.resolve());

  async function runHardware(sale: SaleTransaction, tendered: number) {
    const isCash = sale.payments.length === 1 && sale.payments[0]?.method === 'cash';
    const cash = isCash && { amountTendered: tendered, changeGiven: roundMoney(tendered - sale.total) };
    const { message } = await dispatchSaleHardware({ ...sale, ...cash }, place).catch(() => ({
      message: undefined,
    }));
    // Not on the next customer's sale, and not on one that was voided meanwhile.
    setCompleted((shown) => (shown?.sale === sale ? { ...shown, hardwareStatus: message } : shown));
  }

  const complete = ({ payments, tendered }: ReadyPayment) => {
    const work = act('complete', async () => {
      if (!(await mayComplete())) return;
      const draft = cart.prepareTransaction(payments);
      if (!draft) return;
      setError(undefined);
      await cart.pausePersistence();
      try {
        const sale = await settleCounterSale(draft, place);
        cart.commitTransaction(sale);
        setCompleted({ sale, tendered });
        void runHardware(sale, tendered);
      } catch (failure) {
        setError(classifyUserFacingError(failure, 'The sale was not completed'));
      } finally {
        cart.resumePersistence();
      }
    });
    settling.current = work;
    return work;
  };

  return {
    completed,
    error,
    isCompleting: action !== null,
    complete,
    /** Resolves when no sale is being stored: what is scanned then belongs to the next one. */
    settled: () => settling.current,
    dismissError: () => setError(undefined),
    startNext: () => setCompleted(undefined),
    async voidCompleted(reason: string, authorizedBy: string) {
      if (!completed) return;
      const sale = await voidSale(completed.sale, reason, authorizedBy);
      setCompleted({ sale, tendered: completed.tendered });
    },
  };
}

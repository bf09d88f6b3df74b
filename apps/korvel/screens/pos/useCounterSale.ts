import { useRef, useState } from 'react';
import { loadTillWork } from '@/apps/korvel/components/pos/loadTillWork';
import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import type { ReadyPayment } from '@/apps/korvel/services/pos/payments/paymentEntry';
import type { Approval } from '@/apps/korvel/services/sales/rules/whoMayVoid';
import type { SettledSale } from '@/apps/korvel/services/sales/settlement';
import {
  classifyUserFacingError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoney } from '@/platform/values/money';
import { useAction } from '@/ui/useAction';
import type { ShortStock } from './useShortStock';

export interface CompletedSale {
  sale: SaleTransaction;
  tendered: number;
  beside?: readonly SaleTransaction[];
  /** What the printer and the drawer have to say. */
  hardwareStatus?: string;
}

/** All that was paid at once, in the order in which it was stored. */
export const paidWith = ({ sale, beside = [] }: CompletedSale): readonly SaleTransaction[] => [
  ...beside,
  sale,
];

const print = async (sales: readonly SaleTransaction[], place: SalePlace) =>
  (await loadTillWork()).dispatchSaleHardware(sales, place);

const hardwareStatusOf = (done: CompletedSale, place: SalePlace): Promise<string | undefined> =>
  print(paidWith(done), place).then(
    ({ message }) => message,
    () => undefined,
  );

interface CounterSaleOptions {
  cart: PosCart;
  place: SalePlace;
  /** The last question before a sale is stored. */
  mayComplete: () => Promise<boolean>;
  onCompleted: () => void;
  /** Stores the cart where it becomes something else than a sale. */
  settle?: (payment: ReadyPayment) => Promise<SettledSale | undefined>;
  /** The money that the customer gave for it before: what it comes to less now is theirs. */
  paidBefore?: number;
  /** Other bills that the same money has paid. */
  beside?: () => readonly SaleTransaction[];
  /** Does it again when a manager allows what it lacked. */
  orAskManager?: ShortStock['orAskManager'];
}

/** Leads from a full cart to a stored sale, and to the next customer. */
export function useCounterSale({
  cart,
  place,
  mayComplete,
  onCompleted,
  settle: keep,
  orAskManager = (work) => work(),
  paidBefore = 0,
  beside = () => [],
}: CounterSaleOptions) {
  const [completed, setCompleted] = useState<CompletedSale>();
  const [error, setError] = useState<UserFacingError>();
  const { action, act } = useAction<'complete'>();
  const settling = useRef<Promise<unknown>>(Promise.resolve());

  async function settle(payment: ReadyPayment) {
    if (!(await mayComplete())) return;
    setError(undefined);
    const { settleCart } = await loadTillWork();
    const sale = await (keep ? keep(payment) : orAskManager(() => settleCart(cart, payment, place)));
    if (!sale) return;
    const others = beside();
    const forOthers = others.reduce((sum, { total }) => sum + total, 0);
    const given = payment.utang ? payment.tendered : Math.max(payment.tendered, paidBefore);
    const done = { sale, tendered: roundMoney(given - forOthers), beside: others };
    setCompleted(done);
    onCompleted();
    void hardwareStatusOf(done, place).then((hardwareStatus) =>
      // The status is not for the next customer's sale, nor for one that was voided meanwhile.
      setCompleted((shown) => (shown?.sale === sale ? { ...shown, hardwareStatus } : shown)),
    );
  }

  return {
    completed,
    error,
    isCompleting: action !== null,
    complete(payment: ReadyPayment) {
      settling.current = act('complete', () =>
        settle(payment).catch((failure: unknown) =>
          setError(classifyUserFacingError(failure, 'The sale was not completed')),
        ),
      );
    },
    /** Resolves when no sale is being stored: what is scanned then belongs to the next one. */
    settled: () => settling.current,
    dismissError: () => setError(undefined),
    /** A reward that was given out: there is nothing to pay, but a receipt to take along. */
    showGiven(sale: SaleTransaction) {
      const tell = (hardwareStatus: string) =>
        setCompleted((shown) =>
          !shown || shown.sale === sale ? { sale, tendered: 0, hardwareStatus } : shown,
        );
      tell('Reward claim saved · claim receipt ready.');
      void print([sale], place).then(
        ({ printed }) => {
          if (printed) tell('Reward claim saved · claim receipt sent.');
        },
        () => tell('Reward claim saved · tap Print Receipt when needed.'),
      );
    },
    startNext: () => setCompleted(undefined),
    /** Answers what is voided by then. */
    async voidCompleted(reason: string, approval: Approval): Promise<readonly SaleTransaction[]> {
      if (!completed) return [];
      const { voidSale } = await loadTillWork();
      let left = completed;
      // What was paid at once is voided at once. Where that ends in between, the next try goes on with the rest.
      for (const each of paidWith(completed)) {
        if (each.status !== 'completed') continue;
        const voided = await voidSale(each, reason, approval);
        const beside = left.beside?.map((sale) => (sale.id === voided.id ? voided : sale));
        left = { ...left, beside, hardwareStatus: undefined };
        if (each === completed.sale) left = { ...left, sale: voided };
        setCompleted(left);
      }
      return paidWith(left);
    },
  };
}

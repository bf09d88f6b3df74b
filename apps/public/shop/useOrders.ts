import { useCallback, useEffect, useState } from 'preact/hooks';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { useWork } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import type { CartLine } from './Goods';
import { type Cart, Changed, isOver, type OwnOrder, type ordering, reasonOf, SentBefore } from './ordering';

export type Orders<Order extends OwnOrder> = ReturnType<typeof ordering<Order>>;

const LOOK_AGAIN_MS = 30_000;

/** Keeps what somebody has in the cart of a shop, and has ordered there before. */
export function useOrders<Order extends OwnOrder>(orders: Orders<Order>) {
  const [cart, setCart] = useState<Cart>(orders.cart);
  const [own, setOwn] = useState<readonly Order[]>([]);
  const refresh = useCallback(async () => {
    if (await orders.findLost()) setCart(orders.cart());
    setOwn(await orders.standing());
  }, [orders]);
  const isWaiting = own.some((order) => !isOver(order));
  useEffect(() => {
    // An order that can't be read now is shown the next time.
    const look = () => {
      if (document.visibilityState === 'visible') refresh().catch(() => undefined);
    };
    look();
    document.addEventListener('visibilitychange', look);
    return () => document.removeEventListener('visibilitychange', look);
  }, [refresh]);
  useEffect(() => {
    // Somebody who waits for the shop's answer looks at this page until it says when to pay.
    const timer =
      isWaiting &&
      setInterval(() => {
        if (document.visibilityState === 'visible') refresh().catch(() => undefined);
      }, LOOK_AGAIN_MS);
    return () => clearInterval(timer || undefined);
  }, [isWaiting, refresh]);

  const keep = (id: string, quantity: number) => {
    const next = { ...cart, [id]: quantity };
    setCart(next);
    orders.keepCart(next);
  };
  /** Answers what its customer has to know; `told` where all that was wanted is ordered. */
  const ordered = (made: Order, told = ''): string => {
    const rest = orders.cart();
    setOwn([made, ...own.filter(({ id }) => id !== made.id)]);
    setCart(rest);
    scrollTo(0, 0);
    return Object.keys(rest).length > 0
      ? say('What you had sent before has arrived. What you added is not ordered yet: send it as well.')
      : told;
  };
  return { cart, keep, own, refresh, ordered };
}

export interface CheckoutProps<Order> {
  lines: readonly CartLine[];
  onClose: () => void;
  onOrdered: (order: Order) => void;
  /** Reads the shop once more: there is less of it now, or a price is another. */
  again: () => Promise<unknown>;
}

/** The typed fields stay until the page is closed, for whoever closes the sheet and opens it again. */
let typed = {};

/** Who orders, and the sending of it. */
export function useCheckout<Order extends OwnOrder, Who extends Readonly<Record<string, string>>>(
  orders: Orders<Order>,
  { lines, onOrdered, again }: CheckoutProps<Order>,
  nobody: Who,
) {
  const [who, setWho] = useState<Who>({ ...nobody, ...typed });
  const [fault, setFault] = useState('');
  const { working, work } = useWork();
  const field = (name: keyof Who) => ({
    value: who[name] as string,
    onChange: (value: string) => {
      typed = { ...who, [name]: value };
      setWho(typed as Who);
    },
  });
  /** `wrong`: what is missing still. */
  const send = (wrong: string, order: object, offline: string, otherwise: string) =>
    work('submit', async () => {
      setFault(wrong);
      if (wrong) return;
      try {
        const wanted = lines.map(({ id, quantity }) => ({ publicationId: id, quantity }));
        onOrdered(await orders.submit({ ...order, lines: wanted }));
      } catch (error) {
        // The order may stand, or was never sent.
        const lost =
          error instanceof SentBefore
            ? (error.order as Order)
            : error instanceof NoAnswer && (await orders.findLost().catch(() => null));
        if (lost) {
          onOrdered(lost);
          await again();
          return;
        }
        const unanswered = navigator.onLine
          ? 'No answer came. Everything is still here: press again when you are connected, and it is ordered only once.'
          : offline;
        setFault(say(reasonOf(error, otherwise, unanswered)));
        if (!(error instanceof Changed)) return;
      }
      await again();
    });
  return { who, field, fault, working, send };
}

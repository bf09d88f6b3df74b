import { useEffect, useState } from 'preact/hooks';
import { useWork } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import type { CartLine } from './Goods';
import { type Cart, Changed, type ordering, reasonOf } from './ordering';

type Orders<Order extends { id: string }> = ReturnType<typeof ordering<Order>>;

/** What somebody has in the cart of a shop, and has ordered there before. */
export function useOrders<Order extends { id: string }>(orders: Orders<Order>, shopName: string) {
  const [cart, setCart] = useState<Cart>(orders.cart);
  const [order, setOrder] = useState<Order | null>(null);
  useEffect(() => {
    document.title = shopName;
  }, [shopName]);
  useEffect(() => {
    const find = async () => {
      const lost = await orders.findLost();
      if (lost) setCart({});
      setOrder(lost ?? (await orders.latest()));
    };
    // An order that can't be read now is shown the next time.
    find().catch(() => undefined);
  }, [orders]);

  const keep = (id: string, quantity: number) => {
    const next = { ...cart, [id]: quantity };
    setCart(next);
    orders.keepCart(next);
  };
  const ordered = (made: Order) => {
    setOrder(made);
    setCart({});
    scrollTo(0, 0);
  };
  return { cart, keep, order, setOrder, ordered };
}

export interface CheckoutProps<Order> {
  lines: readonly CartLine[];
  onClose: () => void;
  onOrdered: (order: Order) => void;
  /** Reads the shop once more: there is less of it now, or a price is another. */
  again: () => Promise<unknown>;
}

/** For whoever closes the sheet and opens it again, until the page is closed. */
let typed = {};

/** Who orders, and the sending of it. */
export function useCheckout<Order extends { id: string }, Who extends Readonly<Record<string, string>>>(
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
        // It may stand, or was never sent.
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

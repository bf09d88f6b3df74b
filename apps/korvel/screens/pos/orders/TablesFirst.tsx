import { useEffect, useEffectEvent, useRef } from 'react';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';

const JUST_MS = 3000;

interface TablesFirstProps {
  cart: PosCart;
  /** Money is being taken, or the change is still to be read. */
  isBusy: boolean;
  /** How many have an open bill; undefined until it is known. */
  tables?: number;
  onIdle: () => void;
}

/** A waiter comes back to the tables: most of what they do begins with one. Shows nothing itself. */
export function TablesFirst({ cart, isBusy, tables, onIdle }: TablesFirstProps) {
  const isEmpty = usePosLocalState(cart).cart.length === 0;
  const isIdle = isEmpty && !isBusy && tables !== undefined;
  const hasTables = tables !== undefined && tables > 0;
  const idleSince = useRef(0);
  const show = useEffectEvent(async () => {
    // An order that was taken down before the phone went to sleep comes back a moment later.
    await cart.restored();
    if (cart.view().cart.length === 0) onIdle();
  });
  useEffect(() => {
    if (isIdle) idleSince.current = Date.now();
  }, [isIdle]);
  useEffect(() => {
    // The first bill of the day is listed a moment after it was sent; one of others opens nothing under a finger.
    if (isIdle && hasTables && Date.now() - idleSince.current < JUST_MS) void show();
  }, [isIdle, hasTables]);
  return null;
}

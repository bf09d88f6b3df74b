import { useEffect, useEffectEvent } from 'react';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';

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
  const show = useEffectEvent(async () => {
    // What was taken down before the phone went to sleep comes back a moment later.
    await cart.restored();
    if (tables && cart.view().cart.length === 0) onIdle();
  });
  useEffect(() => {
    if (isIdle) void show();
  }, [isIdle]);
  return null;
}

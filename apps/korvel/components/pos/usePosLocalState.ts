import { useEffect, useState, useSyncExternalStore } from 'react';
import { createPosCart, type PosCart, type PosCartView } from '@/apps/korvel/services/pos/posCart';

type Operations = Omit<PosCart, 'open' | 'view' | 'subscribe'>;

/** The cart of the sale screen that calls this: its lines, its totals and what can be done with them. */
export function usePosLocalState(businessId = ''): PosCartView & Operations & { store: PosCart } {
  const [own, setOwn] = useState(() => ({ businessId, cart: createPosCart(businessId) }));
  // Another business has other prices, taxes and customers.
  if (own.businessId !== businessId) setOwn({ businessId, cart: createPosCart(businessId) });
  const { open, view, subscribe, ...operations } = own.cart;
  useEffect(() => open(), [open]);
  return { ...useSyncExternalStore(subscribe, view, view), ...operations, store: own.cart };
}

import { use, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import type { SalePlace } from '@/apps/korvel/offline/pos/types';
import { putAside } from '@/apps/korvel/services/orders/bills/openBills';
import { createPosCart, type PosCart, type PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import { ScreenShownContext } from '@/ui/context/screenShown';

/**
 * The cart of the sale screen that calls this, open as long as the screen is. It draws nothing anew by itself. What somebody had
 * left in it when the next customer came is parked there.
 */
export function useOpenCart(businessId: string, place?: SalePlace): PosCart {
  const branchId = place?.branchId;
  const begin = () => ({ businessId, branchId, cart: createPosCart(businessId, { branchId }) });
  const [own, setOwn] = useState(begin);
  // Another business has other prices, taxes and customers, and another branch other goods.
  if (own.businessId !== businessId || own.branchId !== branchId) setOwn(begin());
  const { cart } = own;
  const park = useEffectEvent(async (left: PosCartView) => place && putAside(left, place));
  useEffect(() => cart.open((left) => park(left)), [cart]);
  // Whoever goes to another page may close the app there: the last tap is stored by then.
  const isShown = use(ScreenShownContext);
  useEffect(() => {
    if (!isShown) cart.keep();
  }, [cart, isShown]);
  return cart;
}

/**
 * Answers what is in a cart now. Whoever asks is drawn with each tap, and everything below: ask where it is
 * shown, and not above the shelf.
 */
export const usePosLocalState = (cart: PosCart): PosCartView =>
  useSyncExternalStore(cart.subscribe, cart.view, cart.view);

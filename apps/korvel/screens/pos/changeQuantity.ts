import { posCartLineKey } from '@/apps/korvel/services/pos/cart/linePricing';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { writeQuantity } from '@/apps/korvel/services/pos/cart/typedQuantity';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

/** The cart sells no more than there is. Said aloud, or the customer leaves with what nobody has charged. */
export function changeQuantity(cart: PosCart, key: string, quantity: number): void {
  cart.updateQty(key, quantity);
  const line = cart.view().cart.find((each) => posCartLineKey(each) === key);
  if (!line || line.qty >= quantity) return;
  const { name, qty, unit } = line;
  void notify(
    'Not enough stock',
    fillText('There are no more than {quantity} {unit} of {name} to sell.', {
      quantity: writeQuantity(qty),
      unit,
      name,
    }),
  );
}

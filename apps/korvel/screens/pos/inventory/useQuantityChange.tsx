import { useState } from 'react';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { canBeCountedHere } from '@/apps/korvel/services/pos/posCatalog';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { CountHereDialog } from './CountHereDialog';

/** Answers whether a line can be counted here. Of a reward there is one, whatever the shelf holds. */
const isCountable = (line: CartLine) => canBeCountedHere(line) && !line.claimCode;

/**
 * The cart sells no more than there is. Said aloud, or the customer leaves with what nobody has charged; and who holds more
 * than the books have can have it counted.
 */
export function useQuantityChange(cart: PosCart) {
  const { businessId, branchId } = useBusinessWorkspace();
  const mayCount = useCan('inventory.adjust');
  const [short, setShort] = useState<{ line: CartLine; wanted: number }>();

  function change(key: string, quantity: number, isCounted = false) {
    cart.updateQty(key, quantity);
    const line = cart.view().cart.find((each) => posCartLineKey(each) === key);
    // More of what the kitchen has stands in a line of its own.
    if (!line || line.isSent || line.qty >= quantity) return;
    if (mayCount && !isCounted && isCountable(line)) return setShort({ line, wanted: quantity });
    const { name, unit } = line;
    const same = cart
      .view()
      .cart.filter((each) => each.catalogItemId === line.catalogItemId && each.unit === unit);
    void notify(
      'Not enough stock',
      fillText('There are no more than {quantity} {unit} of {name} to sell.', {
        quantity: writeQuantity(same.reduce((sum, { qty }) => sum + qty, 0)),
        unit,
        name,
      }),
    );
  }

  const dialog = short ? (
    <CountHereDialog
      item={{ businessId, branchId, ...short.line, unit: short.line.baseUnit }}
      isInCart
      onClose={() => setShort(undefined)}
      onCounted={(counted) => {
        cart.setCountedStock(short.line.catalogItemId, counted);
        change(posCartLineKey(short.line), short.wanted, true);
      }}
    />
  ) : null;
  return { changeQuantity: (key: string, quantity: number) => change(key, quantity), countDialog: dialog };
}

import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { countItems } from '@/apps/korvel/services/pos/cart/cartLines';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { placeOf } from '@/apps/korvel/services/preparation/kitchenCards';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { GuidedWalkthroughContext, useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { CartCustomer } from './CartCustomer';
import { SendToKitchen, type WaitingBills, waitsForKitchen } from './SendToKitchen';

interface CartBarProps {
  cart: PosCart;
  /** Sales that wait to be gone on with. */
  bills: WaitingBills;
  /** The cart is for another day. */
  isAdvance?: boolean;
  onOpen: (sheet: 'cart' | 'parked' | 'reward' | 'order') => void;
  onPay: () => void;
}

/** Shows what is in the cart, and what it comes to, where a thumb reaches it on a phone. */
export function CartBar({ cart, bills, isAdvance, onOpen, onPay }: CartBarProps) {
  const view = usePosLocalState(cart);
  const isEmpty = view.cart.length === 0;
  const parked = isEmpty ? (bills.bills?.length ?? 0) : 0;
  const charge = useGuidedTarget(isEmpty ? '' : 'pos:charge');
  // A lesson leads from the dish to its payment.
  const isTaught = use(GuidedWalkthroughContext)?.active;
  // Interrupted once, a waiter no longer knows whose order this is.
  const place = placeOf(view);
  const table = bills.flow && !isTaught && typeof place !== 'string' ? place.table : '';
  const isSending = !isAdvance && !isTaught && waitsForKitchen(view, bills);
  return (
    <View style={atoms.gapXs}>
      <CartCustomer cart={cart} sale={view} onRewards={() => onOpen('reward')} />
      <View style={atoms.row}>
        <KitButton
          tone="secondary"
          label={
            parked > 0
              ? fillText(bills.flow ? 'Open bills ({count})' : 'Parked ({count})', {
                  count: parked,
                })
              : fillText(table ? 'Table {table} ({count})' : 'Cart ({count})', {
                  table,
                  count: countItems(view.cart),
                })
          }
          disabled={isEmpty && parked === 0}
          onPress={() => onOpen(isEmpty ? 'parked' : 'cart')}
          style={styles.cart}
        />
        {isSending ? (
          <SendToKitchen
            bills={bills}
            // From here nobody sees that the table is still missing.
            onAsked={view.tableLabel ? undefined : () => onOpen('order')}
            style={styles.pay}
          />
        ) : (
          <KitButton
            ref={charge.ref}
            label={fillText(isAdvance ? 'Advance order · {amount}' : 'Charge {amount}', {
              amount: formatPeso(view.due),
            })}
            disabled={isEmpty}
            onPress={onPay}
            style={styles.pay}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cart: { flex: 2, minHeight: 56, paddingHorizontal: spacing.sm },
  pay: { flex: 3, minHeight: 56, paddingHorizontal: spacing.sm },
});

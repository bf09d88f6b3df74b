import { StyleSheet, View } from 'react-native';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { countItems } from '@/apps/korvel/services/pos/cart/cartLines';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { CartCustomer } from './CartCustomer';

interface CartBarProps {
  cart: PosCart;
  /** Sales that wait to be gone on with. */
  parked: number;
  /** They are tables and take-outs that a kitchen works for. */
  isKitchen: boolean;
  /** The cart is for another day. */
  isAdvance?: boolean;
  onOpen: (sheet: 'cart' | 'parked' | 'reward') => void;
  onPay: () => void;
}

/** Where a thumb reaches it on a phone: what is in the cart, and what it comes to. */
export function CartBar({ cart, parked: waiting, isKitchen, isAdvance, onOpen, onPay }: CartBarProps) {
  const view = usePosLocalState(cart);
  const isEmpty = view.cart.length === 0;
  const parked = isEmpty ? waiting : 0;
  const charge = useGuidedTarget(isEmpty ? '' : 'pos:charge');
  return (
    <View style={atoms.gapXs}>
      <CartCustomer cart={cart} sale={view} onRewards={() => onOpen('reward')} />
      <View style={atoms.row}>
        <KitButton
          tone="secondary"
          label={
            parked > 0
              ? fillText(isKitchen ? 'Open bills ({count})' : 'Parked ({count})', {
                  count: parked,
                })
              : fillText('Cart ({count})', { count: countItems(view.cart) })
          }
          disabled={isEmpty && parked === 0}
          onPress={() => onOpen(isEmpty ? 'parked' : 'cart')}
          style={styles.cart}
        />
        <KitButton
          ref={charge.ref}
          label={fillText(isAdvance ? 'Advance order · {amount}' : 'Charge {amount}', {
            amount: formatPeso(view.due),
          })}
          disabled={isEmpty}
          onPress={onPay}
          style={styles.pay}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cart: { flex: 2, minHeight: 56, paddingHorizontal: spacing.sm },
  pay: { flex: 3, minHeight: 56, paddingHorizontal: spacing.sm },
});

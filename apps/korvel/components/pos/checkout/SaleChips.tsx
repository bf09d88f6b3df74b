/*
 * Draws the row of chips that sums up a sale's order type, customer, discount, add-ons and split
 * payment. Each chip takes its text and its set mark from the cart view or the props, and a press
 * only reports which one was chosen, so the caller opens the editor and changes the cart.
 * PriceChips is exported apart, so the two price chips can also stand without the rest.
 */
import Plus from 'lucide-react-native/icons/plus';
import ShoppingBag from 'lucide-react-native/icons/shopping-bag';
import Split from 'lucide-react-native/icons/split';
import Store from 'lucide-react-native/icons/store';
import User from 'lucide-react-native/icons/user';
import { StyleSheet, View } from 'react-native';
import { ActChip } from '@/apps/korvel/components/pos/ActChip';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import type { PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import { customerNameIn, orderTypeIn, orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { sellsServices } from '@/apps/korvel/services/pos/posCatalog';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { Percent, Truck, Utensils } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';

/**
 * Names what onOpen is asked to open. Split payment is not among them, as it reports through
 * onSplit.
 */
export type SaleChip = 'customer' | 'discount' | 'adjustments' | 'order';

interface SaleChipsProps {
  cart: PosCartView;
  vertical: BusinessVerticalId;
  isSplit: boolean;
  /** There is nothing to say but how it is paid. */
  isAmount?: boolean;
  disabled: boolean;
  onOpen: (chip: SaleChip) => void;
  onSplit: () => void;
}

/**
 * Keyed by order type id. In a vertical that sells services, take_out gets the Store icon instead
 * of the bag.
 */
const ORDER_ICONS = { dine_in: Utensils, take_out: ShoppingBag, delivery: Truck };

/**
 * Added straight after the discount amount, hence the leading space. Preset and manual discounts
 * show the amount alone.
 */
const CARD_MARKS = { senior: ' Sr', pwd: ' PWD', member: ' Member', preset: '', manual: '' } as const;

interface PriceChipsProps extends Pick<SaleChipsProps, 'cart' | 'disabled'> {
  /**
   * Narrower than SaleChip, so a handler that accepts all chips can be passed on unchanged.
   */
  onOpen: (chip: 'discount' | 'adjustments') => void;
}

/** What is taken off the goods, or added to them. */
export function PriceChips({ cart, disabled, onOpen }: PriceChipsProps) {
  const say = useVisibleText();
  const { discount, discountTotal, additionalCharges = [] } = cart;
  // Deposits do not count as add-ons: one fee and one deposit read "Add-on (1)", and a deposit
  // alone leaves the chip unset.
  const count = additionalCharges.filter(({ isDeposit }) => !isDeposit).length;
  // Somebody may have asked for a discount, and typed none.
  const given = discountTotal > 0 ? discount : undefined;
  return (
    <>
      <ActChip
        icon={Percent}
        text={given ? `−${formatPeso(discountTotal)}${CARD_MARKS[given.type]}` : say('Discount')}
        isSet={given !== undefined}
        isLong={given !== undefined}
        disabled={disabled}
        onPress={() => onOpen('discount')}
      />
      <ActChip
        icon={Plus}
        text={say(count > 0 ? fillText('Add-on ({count})', { count }) : 'Add-on')}
        isSet={count > 0}
        disabled={disabled}
        onPress={() => onOpen('adjustments')}
      />
    </>
  );
}

/** Shows what belongs to this sale besides its goods: one press away, and in sight when it is set. */
export function SaleChips(props: SaleChipsProps) {
  const { cart, vertical, isSplit, isAmount = false, disabled, onOpen, onSplit } = props;
  const say = useVisibleText();
  const { customerName, customerPriceTier } = cart;
  // The icon, the label and the set mark all use this resolved type, not the raw cart.orderType,
  // so they agree with each other.
  const type = orderTypeIn(vertical, cart.orderType);
  // The first entry is the vertical's default. The order chip is marked set when the type differs
  // from it or a table label is present, and that label then replaces the type's name.
  const usual = orderTypesOf(vertical);
  // Built ahead of both returns, since it stands alone when isAmount is true and closes the full
  // row otherwise.
  const split = (
    <ActChip
      icon={Split}
      text={say('Several ways of paying')}
      isLong
      isSet={isSplit}
      disabled={disabled}
      onPress={onSplit}
    />
  );
  if (isAmount) return <View style={styles.row}>{split}</View>;
  // Table labels and customer names are shown as entered, without going through say. The wholesale
  // note appears only beside a customer's name.
  return (
    <View style={styles.row}>
      <ActChip
        icon={type === 'take_out' && sellsServices(vertical) ? Store : ORDER_ICONS[type]}
        text={cart.tableLabel || say(usual.find(({ id }) => id === type)?.label ?? '')}
        isSet={type !== usual[0]?.id || Boolean(cart.tableLabel)}
        disabled={disabled}
        onPress={() => onOpen('order')}
      />
      <ActChip
        icon={User}
        text={
          customerName
            ? `${customerName}${customerPriceTier === 'wholesale' ? ` · ${say('Wholesale')}` : ''}`
            : say(customerNameIn(vertical))
        }
        isSet={Boolean(customerName)}
        isLong={Boolean(customerName)}
        disabled={disabled}
        onPress={() => onOpen('customer')}
      />
      <PriceChips cart={cart} disabled={disabled} onOpen={onOpen} />
      {split}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 6 } });

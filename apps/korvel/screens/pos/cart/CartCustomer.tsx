import User from 'lucide-react-native/icons/user';
import { StyleSheet, View } from 'react-native';
import { useSaleCustomer } from '@/apps/korvel/components/pos/useSaleCustomer';
import type { PosCart, PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Gift, X } from '@/ui/icons/lineIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface CartCustomerProps {
  cart: PosCart;
  sale: PosCartView;
  /** Leads to what their cards give. */
  onRewards: () => void;
}

/** Whose goods these are: nobody pays, or owes, what the one before has left in the cart. */
export function CartCustomer({ cart, sale, onRewards }: CartCustomerProps) {
  const { attach } = useSaleCustomer(cart, sale);
  const { customerName } = sale;
  if (!customerName) return null;
  return (
    <View style={styles.row}>
      <User size={16} color={colors.brandDark} />
      <AppText translate={false} numberOfLines={1} style={styles.name}>
        {customerName}
      </AppText>
      <Tappable aria-label="Claim Rewards" onPress={onRewards} style={atoms.touch}>
        <Gift size={18} color={colors.brand} />
      </Tappable>
      <Tappable aria-label="Remove customer" onPress={() => attach(undefined)} style={atoms.touch}>
        <X size={18} color={colors.textMuted} />
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingLeft: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  name: { flex: 1, color: colors.brandDark, fontWeight: fontWeight.semibold },
});

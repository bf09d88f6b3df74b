import { StyleSheet, View } from 'react-native';
import type { PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { spacing } from '@/ui/tokens';
import { AmountRow } from './AmountRow';

/** How the amount due came about, where it is more than the sum of the lines. */
export function SaleSums({ cart }: { cart: PosCartView }) {
  const say = useVisibleText();
  const { subtotal, due, discountTotal, serviceChargeTotal, taxTotal, additionalCharges = [] } = cart;
  if (due === subtotal && discountTotal === 0) return null;
  return (
    <View style={styles.sums}>
      <AmountRow label="Subtotal" amount={subtotal} />
      {discountTotal > 0 ? <AmountRow label="Discount" amount={discountTotal} tone="less" /> : null}
      {additionalCharges.map(({ id, label, amount }) => (
        <AmountRow
          key={id}
          translate={false}
          label={label}
          amount={Math.abs(amount)}
          tone={amount < 0 ? 'less' : undefined}
        />
      ))}
      {serviceChargeTotal > 0 ? (
        <AmountRow label={cart.serviceChargeName} amount={serviceChargeTotal} />
      ) : null}
      {taxTotal > 0 ? (
        <AmountRow
          translate={false}
          label={`${cart.taxName}${cart.taxInclusive ? ` ${say('(included)')}` : ''}`}
          amount={taxTotal}
        />
      ) : null}
      <AmountRow label="TOTAL" amount={due} tone="total" />
    </View>
  );
}

const styles = StyleSheet.create({ sums: { gap: spacing.xs } });

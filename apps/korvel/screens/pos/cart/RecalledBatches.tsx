import { StyleSheet, View } from 'react-native';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { expiryText } from '@/apps/korvel/screens/inventory/stockWords';
import { posCartLineKey } from '@/apps/korvel/services/pos/cart/linePricing';
import type { PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { recalledLines } from '@/apps/korvel/services/pos/cart/recalledLines';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface RecalledBatchesProps {
  cart: PosCart;
  scope: BranchScope;
}

/** Before a customer leaves with it. */
export function RecalledBatches({ cart, scope }: RecalledBatchesProps) {
  const lines = usePosLocalState(cart).cart.filter(({ batchId }) => batchId);
  const { value: recalled = [] } = useLoaded({
    of: lines.length > 0 ? scope : undefined,
    by: lines.map((line) => [posCartLineKey(line), line.batchId]),
    domains: ['inventory'],
    load: () => recalledLines(scope, lines),
  });
  const line = recalled.find(({ batchId }) => lines.some((one) => one.batchId === batchId));
  if (!line) return null;
  const { name, expiryDate } = line;
  return (
    <View aria-live="assertive" style={styles.notice}>
      <View style={atoms.fill}>
        <AppText style={styles.title}>Taken out of stock</AppText>
        <AppText>
          {expiryDate
            ? fillText('{name} that expires {date} is not for sale any more.', {
                name,
                date: expiryText(expiryDate),
              })
            : fillText('This batch of {name} is not for sale any more.', { name })}
        </AppText>
      </View>
      <KitButton
        compact
        tone="secondary"
        label="Give another"
        onPress={() => cart.setCartItemBatch(posCartLineKey(line))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.dangerSoft,
  },
  title: { color: colors.danger, fontWeight: fontWeight.bold },
});

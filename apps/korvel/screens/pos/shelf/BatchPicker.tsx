import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { isExpired } from '@/apps/korvel/offline/inventory/inventoryExpiry';
import { expiryText } from '@/apps/korvel/screens/inventory/stockWords';
import type { PosBatch, PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface BatchPickerProps {
  product: PosProductShell;
  /** Called without a batch for whatever is sold first, also once that is sold out. */
  onChoose: (batch?: PosBatch) => void;
  onClose: () => void;
}

/** Asks which batch the customer holds, where some of the goods expire later than others. */
export function BatchPicker({ product, onChoose, onClose }: BatchPickerProps) {
  const { name, unit, batches = [] } = product;
  return (
    <PanelFrame
      title="Choose expiry batch"
      subtitle={name}
      asTyped="subtitle"
      onClose={onClose}
      footer={
        product.isExpired ? undefined : (
          <KitButton label="Use nearest expiry" onPress={() => onChoose()} style={styles.nearest} />
        )
      }
    >
      {batches.map((batch, index) => {
        const { id, expiryDate, quantity } = batch;
        const isOver = isExpired(expiryDate);
        const isFirst = index === 0 && !isOver;
        return (
          <Tappable
            key={id}
            onPress={() => onChoose(isFirst ? undefined : batch)}
            style={[styles.batch, isFirst && atoms.chosen]}
          >
            <View style={atoms.fill}>
              <AppText style={[atoms.semibold, isOver && atoms.danger]}>
                {expiryDate
                  ? fillText(isOver ? 'Expired {date}' : 'Expires {date}', { date: expiryText(expiryDate) })
                  : 'No expiry date'}
              </AppText>
              {isOver ? null : (
                <AppText muted variant="caption">
                  {isFirst ? 'Use first' : 'Available batch'}
                </AppText>
              )}
            </View>
            <AppText translate={false} style={styles.left}>
              {`${writeQuantity(quantity)} ${countedUnit(quantity, unit)}`}
            </AppText>
          </Tappable>
        );
      })}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  nearest: { minHeight: 56 },
  batch: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 56,
    paddingHorizontal: spacing.lg,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
  },
  left: { fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import {
  chooseModifier,
  chosenModifiers,
  unansweredGroup,
  usualChoices,
  withModifiers,
} from '@/apps/korvel/services/pos/cart/modifiers';
import type { PosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, sizing, spacing } from '@/ui/tokens';

interface ModifierPickerProps {
  product: PosProductShell;
  groups: readonly ModifierGroup[];
  /** The product as the guest wants it. */
  onAdd: (product: PosProductShell) => void;
  onClose: () => void;
}

/** Asks how a guest wants what they order. The usual answer is given already: one press more adds it. */
export function ModifierPicker({ product, groups, onAdd, onClose }: ModifierPickerProps) {
  const [choices, setChoices] = useState(() => usualChoices(groups));
  const configured = withModifiers(product, chosenModifiers(groups, choices));
  return (
    <PanelFrame
      title={product.name}
      asTyped="title"
      subtitle="Choose the size and add-ons."
      onClose={onClose}
      footer={
        <KitButton
          label={fillText('Add to cart · {amount}', { amount: formatPeso(configured.price) })}
          disabled={unansweredGroup(groups, choices) !== undefined}
          onPress={() => onAdd(configured)}
          style={styles.add}
        />
      }
    >
      {groups.map((group) => (
        <View key={group.id} style={atoms.gapSm}>
          <View style={styles.head}>
            <AppText translate={false} style={atoms.bold}>
              {group.name}
            </AppText>
            <AppText muted variant="caption">
              {group.required ? 'required' : 'optional'}
            </AppText>
            {group.selection === 'multiple' && group.maxSelections ? (
              <AppText muted variant="caption">
                {fillText('up to {count}', { count: group.maxSelections })}
              </AppText>
            ) : null}
          </View>
          <View style={atoms.wrap}>
            {group.options.map(({ id, name, priceDelta }) => {
              const isChosen = choices[group.id]?.includes(id) ?? false;
              return (
                <Tappable
                  key={id}
                  {...markChosen(isChosen)}
                  onPress={() => setChoices(chooseModifier(choices, group, id))}
                  style={[styles.option, isChosen && atoms.chosen]}
                >
                  <AppText translate={false} style={[styles.label, isChosen && styles.chosenLabel]}>
                    {name}
                  </AppText>
                  {priceDelta ? (
                    <AppText translate={false} muted variant="caption">
                      {priceDelta > 0 ? `+${formatPeso(priceDelta)}` : formatPeso(priceDelta)}
                    </AppText>
                  ) : null}
                </Tappable>
              );
            })}
          </View>
        </View>
      ))}
    </PanelFrame>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'baseline', gap: spacing.sm },
  option: {
    flexGrow: 1,
    minWidth: 104,
    minHeight: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xs,
    borderRadius: radii.md,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  label: { textAlign: 'center', fontWeight: fontWeight.semibold },
  chosenLabel: { color: colors.brandDark },
  add: { minHeight: 56 },
});

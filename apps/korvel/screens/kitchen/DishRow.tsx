import Check from 'lucide-react-native/icons/check';
import X from 'lucide-react-native/icons/x';
import { StyleSheet, View } from 'react-native';
import type { KitchenDish } from '@/apps/korvel/services/preparation/kitchenCards';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { wholeSizes } from '@/platform/values/wholeSizes';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface DishRowProps {
  dish: KitchenDish;
  isSmall: boolean;
  /** Set on a full wall. */
  isLow: boolean;
  isLocked: boolean;
  onPress: () => void;
}

export function DishRow({ dish, isSmall, isLow, isLocked, onPress }: DishRowProps) {
  const { name, quantity, options, note, mark, news } = dish;
  const isOpen = mark === 'open';
  const isVoided = mark === 'voided';
  const said = isVoided
    ? fillText('{name} voided', { name })
    : fillText(isOpen ? 'Mark {name} done' : 'Mark {name} not done', { name });
  const more = [options.join(' · '), note].filter(Boolean);
  return (
    <Tappable
      aria-label={said}
      disabled={isVoided || isLocked}
      onPress={onPress}
      pressedStyle={styles.dishPressed}
      style={[styles.dish, isLow && styles.dishLow, isSmall && styles.dishSmall]}
    >
      <AppText
        translate={false}
        style={[
          styles.quantity,
          isLow && styles.quantityLow,
          isSmall && styles.textSmall,
          !isOpen && styles.faded,
        ]}
      >
        {`${writeQuantity(quantity)}×`}
      </AppText>
      <View style={atoms.fill}>
        <View style={styles.nameRow}>
          <AppText
            translate={false}
            style={[
              styles.name,
              isLow && styles.textLow,
              isSmall && styles.textSmall,
              !isOpen && styles.faded,
              isVoided && styles.struck,
            ]}
          >
            {wholeSizes(name)}
          </AppText>
          {isVoided ? <AppText style={styles.voidedChip}>VOIDED</AppText> : null}
          {news ? <AppText style={styles.newsChip}>{news === 'dish' ? 'NEW' : 'NEW NOTE'}</AppText> : null}
        </View>
        {isSmall
          ? null
          : more.map((text, index) => (
              <AppText
                key={text}
                translate={false}
                style={[
                  styles.more,
                  isLow && styles.moreLow,
                  index === more.length - 1 && note ? styles.dishNote : null,
                  !isOpen && styles.faded,
                ]}
              >
                {text}
              </AppText>
            ))}
      </View>
      <View style={[styles.mark, mark === 'done' && styles.markDone, isVoided && styles.markVoided]}>
        {mark === 'done' ? <Check size={22} strokeWidth={3} color={colors.textOnBrand} /> : null}
        {isVoided ? <X size={24} strokeWidth={3} color={colors.danger} /> : null}
      </View>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  dish: {
    minHeight: 56,
    flexDirection: 'row',
    gap: spacing.sm,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderColor: 'rgba(16,35,28,0.14)',
  },
  dishLow: { minHeight: 46, paddingHorizontal: 10, paddingVertical: 8 },
  dishSmall: { minHeight: 44, paddingVertical: 9 },
  dishPressed: { backgroundColor: 'rgba(16,35,28,0.08)' },
  quantity: { width: 50, fontSize: 28, lineHeight: 34, fontWeight: fontWeight.bold },
  quantityLow: { width: 34, fontSize: 22, lineHeight: 29 },
  nameRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: spacing.sm },
  name: { flexShrink: 1, fontSize: 28, lineHeight: 34, fontWeight: fontWeight.bold },
  textLow: { fontSize: 22, lineHeight: 29 },
  textSmall: { fontSize: 19, lineHeight: 25, fontWeight: fontWeight.medium },
  faded: { color: '#4A5F56' },
  struck: { textDecorationLine: 'line-through' },
  voidedChip: {
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: radii.pill,
    fontSize: 13,
    fontWeight: fontWeight.bold,
    color: colors.danger,
    backgroundColor: colors.dangerSoft,
  },
  newsChip: {
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: radii.pill,
    fontSize: 13,
    fontWeight: fontWeight.bold,
    color: colors.text,
    backgroundColor: '#F59E0B',
  },
  more: { fontSize: 20, lineHeight: 25, fontWeight: fontWeight.semibold, color: '#33473E' },
  moreLow: { fontSize: 17, lineHeight: 21 },
  dishNote: { color: colors.danger },
  mark: {
    width: 34,
    height: 34,
    alignSelf: 'center',
    marginVertical: -5,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 17,
    borderWidth: 2,
    borderColor: '#6B7F76',
  },
  markDone: { borderColor: '#047857', backgroundColor: '#047857' },
  markVoided: { borderWidth: 0 },
});

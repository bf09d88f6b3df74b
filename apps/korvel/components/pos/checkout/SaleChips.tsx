import Plus from 'lucide-react-native/icons/plus';
import Split from 'lucide-react-native/icons/split';
import User from 'lucide-react-native/icons/user';
import { StyleSheet, View } from 'react-native';
import type { PosCartView } from '@/apps/korvel/services/pos/posCart';
import { fillText } from '@/platform/filledText';
import { formatPeso } from '@/platform/money';
import { AppText } from '@/ui/AppText';
import { type LineIcon, Percent } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export type SaleChip = 'customer' | 'discount' | 'adjustments';

interface SaleChipsProps {
  cart: PosCartView;
  isSplit: boolean;
  disabled: boolean;
  onOpen: (chip: SaleChip) => void;
  onSplit: () => void;
}

const CARD_MARKS = { senior: ' Sr', pwd: ' PWD', member: ' Member', preset: '', manual: '' } as const;

/** What belongs to this sale besides its goods: one press away, and in sight when it is set. */
export function SaleChips({ cart, isSplit, disabled, onOpen, onSplit }: SaleChipsProps) {
  const say = useVisibleText();
  const { customerName, customerPriceTier, discount, discountTotal, additionalCharges = [] } = cart;
  const count = additionalCharges.length;
  return (
    <View style={styles.row}>
      <Chip
        icon={User}
        text={
          customerName
            ? `${customerName}${customerPriceTier === 'wholesale' ? ` · ${say('Wholesale')}` : ''}`
            : say('Customer')
        }
        isSet={Boolean(customerName)}
        disabled={disabled}
        onPress={() => onOpen('customer')}
      />
      <Chip
        icon={Percent}
        text={
          discount && discountTotal > 0
            ? `−${formatPeso(discountTotal)}${CARD_MARKS[discount.type]}`
            : say('Discount')
        }
        isSet={discount !== undefined}
        disabled={disabled}
        onPress={() => onOpen('discount')}
      />
      <Chip
        icon={Plus}
        text={say(count > 0 ? fillText('Add-on ({count})', { count }) : 'Add-on')}
        isSet={count > 0}
        disabled={disabled}
        onPress={() => onOpen('adjustments')}
      />
      <Chip icon={Split} text={say('Split')} isSet={isSplit} disabled={disabled} onPress={onSplit} />
    </View>
  );
}

interface ChipProps {
  icon: LineIcon;
  text: string;
  isSet: boolean;
  disabled: boolean;
  onPress: () => void;
}

function Chip({ icon: Icon, text, isSet, disabled, onPress }: ChipProps) {
  const color = isSet ? colors.brandDark : colors.textMuted;
  return (
    <Tappable
      {...markChosen(isSet)}
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={[styles.chip, isSet && styles.set]}
    >
      <Icon size={17} color={color} />
      <AppText translate={false} numberOfLines={1} style={[styles.text, { color }]}>
        {text}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.sm },
  chip: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    paddingHorizontal: 3,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSubtle,
  },
  set: { borderColor: colors.brand, backgroundColor: colors.accentSoft },
  text: { textAlign: 'center', fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
});

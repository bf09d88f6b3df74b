import { StyleSheet, View } from 'react-native';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { AppText } from '@/ui/AppText';
import {
  BadgeCheck,
  Banknote,
  Building2,
  CreditCard,
  Gift,
  HandCoins,
  type LineIcon,
  MoreHorizontal,
  PiggyBank,
  QrCode,
  Smartphone,
  Wallet,
} from '@/ui/icons/lineIcons';
import { hovered } from '@/ui/motion';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, paymentMethodColors, radii, spacing } from '@/ui/tokens';

/** The payment methods, in the order in which a cashier reaches for them. */
export const PAYMENT_METHOD_TILES: ReadonlyArray<{
  method: PaymentMethodKey;
  label: string;
  icon: LineIcon;
}> = [
  { method: 'cash', label: 'Cash', icon: Banknote },
  { method: 'check', label: 'Check', icon: BadgeCheck },
  { method: 'utang', label: 'Utang', icon: HandCoins },
  { method: 'card', label: 'Card', icon: CreditCard },
  { method: 'gcash', label: 'GCash', icon: Smartphone },
  { method: 'maya', label: 'Maya', icon: Wallet },
  { method: 'qrph', label: 'QRPH', icon: QrCode },
  { method: 'bank_transfer', label: 'Bank Transfer', icon: Building2 },
  { method: 'store_credit', label: 'Store Credit', icon: PiggyBank },
  { method: 'gift_card', label: 'Gift Card', icon: Gift },
  { method: 'others', label: 'Other', icon: MoreHorizontal },
];

const iconOf = (method: PaymentMethodKey): LineIcon =>
  PAYMENT_METHOD_TILES.find((tile) => tile.method === method)?.icon ?? MoreHorizontal;

/** Draws a method's icon in the method's own colour. */
export function MethodIcon({ method, size = 20 }: { method: PaymentMethodKey; size?: number }) {
  const Icon = iconOf(method);
  return <Icon size={size} color={paymentMethodColors[method].primary} />;
}

export interface PaymentMethodTileProps {
  method: PaymentMethodKey;
  label: string;
  active: boolean;
  onPress: () => void;
  disabled?: boolean;
  /** Three to a row, and no wider in a row that is not full. */
  grid?: boolean;
  /** Some six to a row. */
  compact?: boolean;
}

export function PaymentMethodTile({
  method,
  label,
  active,
  onPress,
  disabled = false,
  grid = false,
  compact = false,
}: PaymentMethodTileProps) {
  const { primary, soft, border } = paymentMethodColors[method];
  const Icon = iconOf(method);
  return (
    <Tappable
      {...markChosen(active)}
      onPress={onPress}
      disabled={disabled}
      hoveredStyle={active ? undefined : hovered}
      style={[
        styles.tile,
        grid && styles.grid,
        compact && styles.compact,
        { borderColor: active ? primary : border },
        active && { backgroundColor: soft },
        disabled && styles.disabled,
      ]}
    >
      <View
        style={[
          styles.chip,
          (grid || compact) && styles.smallChip,
          { backgroundColor: active ? primary : soft },
        ]}
      >
        <Icon size={16} color={active ? '#FFFFFF' : primary} />
      </View>
      <AppText
        numberOfLines={2}
        style={[styles.label, (grid || compact) && styles.smallLabel, active && styles.active]}
      >
        {label}
      </AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  tile: {
    flexGrow: 1,
    flexBasis: '30%',
    minWidth: 96,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.sm,
    paddingVertical: 6,
    borderRadius: radii.md,
    borderWidth: 1.5,
    backgroundColor: '#FFFFFF',
  },
  grid: { flexGrow: 0, flexBasis: '31%', minWidth: 0, minHeight: 44, gap: 5, paddingHorizontal: 5 },
  compact: { flexBasis: '14%', minWidth: 72, minHeight: 44, gap: 5, paddingHorizontal: 5 },
  disabled: { opacity: 0.45 },
  active: { color: colors.text },
  chip: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: radii.sm },
  smallChip: { width: 24, height: 24 },
  smallLabel: { fontSize: 12, lineHeight: 14 },
  label: {
    flexShrink: 1,
    minWidth: 0,
    color: '#475569',
    fontSize: fontSize.body,
    lineHeight: 17,
    fontWeight: fontWeight.semibold,
  },
});

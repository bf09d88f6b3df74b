import { useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { spring, timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface KgRealtimeScaleCardProps {
  /** In kilos. */
  quantity: number;
  pricePerKg: number;
}

/** The scale as the customer reads it too: what lies on it, and what that costs. */
export function KgRealtimeScaleCard({ quantity, pricePerKg }: KgRealtimeScaleCardProps) {
  const say = useVisibleText();
  const amount = formatPeso(Math.max(0, roundMoney(pricePerKg * quantity)));
  const [press] = useState(() => new Animated.Value(0));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sack drops with each new weight
  useEffect(() => {
    press.setValue(0);
    const drop = Animated.sequence([
      timing(press, { toValue: 1, duration: 110 }),
      spring(press, { toValue: 0, speed: 24, bounciness: 4 }),
    ]);
    drop.start();
    return () => drop.stop();
  }, [press, quantity]);
  const moved = (to: number, from = 0) => press.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return (
    <View
      accessible
      aria-label={say(
        fillText('{quantity} kilograms, amount {amount}', { quantity: quantity.toFixed(4), amount }),
      )}
      style={styles.card}
    >
      <View style={styles.scale}>
        <Animated.View style={{ transform: [{ translateY: moved(4) }, { scaleY: moved(0.96, 1) }] }}>
          <Svg width={52} height={38} viewBox="0 0 52 38">
            <Path d="M20 2h12l-3 7h-6z" fill="#B98A4A" />
            <Path d="M14 37C4 36 8 16 22 9h8c14 7 18 27 8 28z" fill="#E2BE84" />
            <Path
              d="M14 22l8-8M12 31l18-18M20 35l18-18M30 35l9-9"
              stroke="#C99F60"
              strokeWidth={1.4}
              strokeLinecap="round"
            />
          </Svg>
        </Animated.View>
        <Svg width={132} height={8} viewBox="0 0 132 8">
          <Rect x={4} y={0} width={124} height={5} rx={2.5} fill={colors.borderStrong} />
          <Rect x={58} y={4} width={16} height={4} fill={colors.borderStrong} />
        </Svg>
        <View style={styles.body}>
          <AppText translate={false} numberOfLines={1} style={styles.digits}>
            {quantity.toFixed(4)}
          </AppText>
          <AppText style={styles.caption}>DIGITAL KG</AppText>
        </View>
      </View>
      <View style={atoms.fill}>
        <AppText muted variant="caption">
          Amount
        </AppText>
        <AppText translate={false} numberOfLines={1} adjustsFontSizeToFit style={styles.amount}>
          {amount}
        </AppText>
        <AppText muted variant="caption">
          {fillText('at {price} / kg', { price: formatPeso(pricePerKg) })}
        </AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.lg,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  scale: { width: 132, alignItems: 'center' },
  body: {
    width: 124,
    alignItems: 'center',
    paddingVertical: 3,
    borderRadius: radii.sm,
    backgroundColor: colors.brandDark,
  },
  digits: {
    color: '#B9F5D0',
    fontSize: 20,
    lineHeight: 25,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
  caption: { color: '#FFFFFF', fontSize: 9, lineHeight: 12, fontWeight: fontWeight.semibold },
  amount: {
    color: colors.brandDark,
    fontSize: 26,
    lineHeight: 33,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
  },
});

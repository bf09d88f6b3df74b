import Mail from 'lucide-react-native/icons/mail';
import { useEffect, useEffectEvent, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ModalLayer } from '@/ui/ModalLayer';
import { hasNativeDriver } from '@/ui/motion';
import { colors, fontSize, fontWeight, paymentMethodColors, radii, spacing } from '@/ui/tokens';

export interface RemittanceSendAnimationProps {
  amount: number;
  recipient: string;
  visible: boolean;
  onFinished: () => void;
}

/** Whatever becomes of the motion, the cashier goes on. */
const LONGEST_MS = 1450;
const glide = Easing.inOut(Easing.cubic);

/** The cash goes into an envelope, and the envelope goes. */
export function RemittanceSendAnimation({ visible, ...sent }: RemittanceSendAnimationProps) {
  return (
    <ModalLayer
      visible={visible}
      onClose={sent.onFinished}
      name="Remittance sent"
      closeName="Close"
      style={styles.card}
    >
      {visible ? <Flight {...sent} /> : null}
    </ModalLayer>
  );
}

function Flight({ amount, recipient, onFinished }: Omit<RemittanceSendAnimationProps, 'visible'>) {
  const [chip] = useState(() => new Animated.Value(0));
  const [envelope] = useState(() => new Animated.Value(0));
  const finish = useEffectEvent(onFinished);
  useEffect(() => {
    const step = (value: Animated.Value, duration: number) =>
      Animated.timing(value, { toValue: 1, duration, easing: glide, useNativeDriver: hasNativeDriver });
    const flight = Animated.sequence([step(chip, 430), Animated.delay(120), step(envelope, 620)]);
    flight.start();
    const timer = setTimeout(finish, LONGEST_MS);
    return () => {
      clearTimeout(timer);
      flight.stop();
    };
  }, [chip, envelope]);

  const chipStyle = {
    opacity: chip.interpolate({ inputRange: [0, 0.72, 1], outputRange: [1, 1, 0] }),
    transform: [
      { translateY: chip.interpolate({ inputRange: [0, 1], outputRange: [0, 64] }) },
      { scale: chip.interpolate({ inputRange: [0, 1], outputRange: [1, 0.72] }) },
    ],
  };
  const envelopeStyle = {
    opacity: envelope.interpolate({ inputRange: [0, 0.82, 1], outputRange: [1, 1, 0] }),
    transform: [
      { translateX: envelope.interpolate({ inputRange: [0, 1], outputRange: [0, 190] }) },
      { translateY: envelope.interpolate({ inputRange: [0, 1], outputRange: [0, -58] }) },
      { rotate: envelope.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '-8deg'] }) },
      { scale: envelope.interpolate({ inputRange: [0, 0.18, 1], outputRange: [1, 1.08, 0.9] }) },
    ],
  };
  return (
    <View aria-live="polite" style={styles.column}>
      <AppText style={styles.head}>REMITTANCE SENT</AppText>
      <View style={styles.stage}>
        <Animated.View style={[styles.chip, chipStyle]}>
          <AppText translate={false} style={styles.amount}>
            {formatPeso(amount)}
          </AppText>
        </Animated.View>
        <Animated.View aria-hidden style={[styles.envelope, envelopeStyle]}>
          <Mail size={64} strokeWidth={1.4} color={colors.brand} />
        </Animated.View>
      </View>
      <AppText style={styles.title}>{fillText('Cash sent to {name}', { name: recipient })}</AppText>
      <AppText muted style={atoms.centered}>
        The previous drawer is preserved in remittance history.
      </AppText>
    </View>
  );
}

const cash = paymentMethodColors.cash;

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 360,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  column: { alignItems: 'center', gap: spacing.sm },
  head: { color: colors.brand, fontSize: fontSize.caption, fontWeight: fontWeight.bold, letterSpacing: 1 },
  stage: { height: 150, alignSelf: 'stretch', alignItems: 'center' },
  chip: {
    marginTop: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.sm,
    borderRadius: radii.pill,
    backgroundColor: cash.soft,
  },
  amount: { color: cash.primary, fontSize: fontSize.title, fontWeight: fontWeight.bold },
  envelope: { position: 'absolute', bottom: 0 },
  title: {
    color: colors.text,
    fontSize: fontSize.subtitle,
    fontWeight: fontWeight.bold,
    textAlign: 'center',
  },
});

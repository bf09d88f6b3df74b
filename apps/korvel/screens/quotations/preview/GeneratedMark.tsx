import { useEffect, useEffectEvent, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { spring, timing } from '@/ui/animate';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { useReducedMotion } from '@/ui/useReducedMotion';

/** Says for a moment that the paper is made, and under which number. It takes no touch. */
export function GeneratedMark({ number, onGone }: { number: string; onGone: () => void }) {
  const isStill = useReducedMotion();
  const [level] = useState(() => new Animated.Value(isStill ? 1 : 0));
  const gone = useEffectEvent(onGone);
  useEffect(() => {
    const course = Animated.sequence([
      spring(level, { toValue: 1, friction: 7, tension: 80 }),
      Animated.delay(1400),
      timing(level, { toValue: 0, duration: 260 }),
    ]);
    course.start(({ finished }) => finished && gone());
    return () => course.stop();
  }, [level]);
  const scale = level.interpolate({ inputRange: [0, 1], outputRange: [0.86, 1] });
  return (
    <View pointerEvents="none" style={styles.stage}>
      <Animated.View role="status" style={[styles.card, { opacity: level, transform: [{ scale }] }]}>
        <AppText translate={false} style={styles.tick}>
          ✓
        </AppText>
        <AppText variant="title" style={atoms.centered}>
          Quotation generated and saved
        </AppText>
        <AppText translate={false} style={atoms.bold}>
          {number}
        </AppText>
        <AppText muted style={atoms.centered}>
          The final PDF is saved and available in this customer’s Quotations and Documents.
        </AppText>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  stage: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.lg,
  },
  card: {
    maxWidth: 400,
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.xxl,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  tick: { color: colors.success, fontSize: 44, lineHeight: 52, fontWeight: fontWeight.bold },
});

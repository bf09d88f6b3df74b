import Check from 'lucide-react-native/icons/check';
import { useEffect, useState } from 'react';
import { Animated, StyleSheet } from 'react-native';
import { spring, timing } from '@/ui/animate';
import { X } from '@/ui/icons/lineIcons';
import { colors } from '@/ui/tokens';

/** A tick that springs in; a cross once the sale is voided. */
export function SuccessMark({ isVoided }: { isVoided: boolean }) {
  const [badge] = useState(() => new Animated.Value(0));
  const [mark] = useState(() => new Animated.Value(0.45));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it plays again for the void
  useEffect(() => {
    badge.setValue(0);
    mark.setValue(0.45);
    const entrance = Animated.sequence([
      timing(badge, { toValue: 1, duration: 170 }),
      spring(mark, { toValue: 1, speed: 28, bounciness: 5 }),
    ]);
    entrance.start();
    return () => entrance.stop();
  }, [badge, mark, isVoided]);
  const scale = badge.interpolate({ inputRange: [0, 1], outputRange: [0.82, 1] });
  const Icon = isVoided ? X : Check;
  return (
    <Animated.View
      aria-hidden
      style={[styles.badge, isVoided && styles.voided, { opacity: badge, transform: [{ scale }] }]}
    >
      <Animated.View style={{ transform: [{ scale: mark }] }}>
        <Icon size={26} strokeWidth={3} color="#FFFFFF" />
      </Animated.View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  badge: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: '#16A34A',
  },
  voided: { backgroundColor: colors.danger },
});

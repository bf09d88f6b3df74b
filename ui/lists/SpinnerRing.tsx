/*
 * Draws a ring with one coloured side and turns it through a looped native animation. An effect
 * starts the loop and stops it on unmount, while the interpolated value feeds the rotation.
 */
import { useEffect } from 'react';
import { Animated, Easing, StyleSheet, useAnimatedValue } from 'react-native';
import { colors } from '@/ui/tokens';
import { type SpinnerRingProps, spinnerTurnMs } from './spinnerTiming';

export function SpinnerRing({
  diameter,
  thickness,
  color = colors.brand,
  trackColor = colors.accentSoft,
}: SpinnerRingProps) {
  const turn = useAnimatedValue(0);
  // An endless animation that counted as an interaction would hold back work waiting for
  // interactions to finish, hence isInteraction is false.
  useEffect(() => {
    const turning = Animated.loop(
      Animated.timing(turn, {
        toValue: 1,
        duration: spinnerTurnMs,
        easing: Easing.linear,
        useNativeDriver: true,
        isInteraction: false,
      }),
    );
    turning.start();
    return () => turning.stop();
  }, [turn]);
  // Both ends look the same, so the restart shows no jump.
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <Animated.View
      style={[
        styles.ring,
        { width: diameter, height: diameter, borderWidth: thickness, borderColor: trackColor },
        { borderTopColor: color, transform: [{ rotate }] },
      ]}
    />
  );
}

const styles = StyleSheet.create({ ring: { borderRadius: 999 } });

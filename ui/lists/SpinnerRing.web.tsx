/*
 * Draws the same ring for browsers, but leaves the turning to a CSS keyframe animation, so no
 * effect or animated value is needed. The time for a turn comes from the constant that the native
 * ring uses.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { colors } from '@/ui/tokens';
import { type SpinnerRingProps, spinnerTurnMs } from './spinnerTiming';

/** Turned by the browser itself, so that it keeps turning while the page is busy. */
export function SpinnerRing({
  diameter,
  thickness,
  color = colors.brand,
  trackColor = colors.accentSoft,
}: SpinnerRingProps) {
  return (
    <View
      style={[
        styles.ring,
        { width: diameter, height: diameter, borderWidth: thickness, borderColor: trackColor },
        { borderTopColor: color },
      ]}
    />
  );
}

/**
 * The cast is needed because React Native's ViewStyle type has no animation keys.
 */
const styles = StyleSheet.create({
  ring: {
    borderRadius: 999,
    animationKeyframes: [{ '0%': { transform: 'rotate(0deg)' }, '100%': { transform: 'rotate(360deg)' } }],
    animationDuration: `${spinnerTurnMs}ms`,
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  } as ViewStyle,
});

import { StyleSheet, View, type ViewStyle } from 'react-native';
import { type BreathingProps, breath } from './breath';

/** Moved by the browser itself, so that it goes on while the page is busy. */
export function Breathing({ active, style, children }: BreathingProps) {
  return <View style={[style, active && styles.breathing]}>{children}</View>;
}

const styles = StyleSheet.create({
  breathing: {
    animationKeyframes: [
      { from: { transform: `scale(${breath.smallest})` }, to: { transform: `scale(${breath.largest})` } },
    ],
    animationDuration: `${breath.halfMs}ms`,
    animationDirection: 'alternate',
    animationTimingFunction: 'cubic-bezier(0.37, 0, 0.63, 1)',
    animationIterationCount: 'infinite',
  } as ViewStyle,
});

import { useEffect, useRef } from 'react';
import { Animated, Easing } from 'react-native';
import { type BreathingProps, breath } from './breath';

/** Grows and shrinks without end, slowly. */
export function Breathing({ active, style, children }: BreathingProps) {
  const scale = useRef(new Animated.Value(1)).current;

  useEffect(() => {
    if (!active) {
      scale.setValue(1);
      return;
    }
    const breathe = (toValue: number) =>
      Animated.timing(scale, {
        toValue,
        duration: breath.halfMs,
        easing: Easing.inOut(Easing.sin),
        useNativeDriver: true,
        // The animation never ends, so work that waits for the user's interactions must not wait for it.
        isInteraction: false,
      });
    scale.setValue(breath.smallest);
    const breathing = Animated.loop(Animated.sequence([breathe(breath.largest), breathe(breath.smallest)]));
    breathing.start();
    return () => breathing.stop();
  }, [active, scale]);

  return <Animated.View style={[style, { transform: [{ scale }] }]}>{children}</Animated.View>;
}

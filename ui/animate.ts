import { Animated } from 'react-native';
import { hasNativeDriver } from './motion';
import { isMotionReduced } from './useReducedMotion';

type Timing = Omit<Animated.TimingAnimationConfig, 'useNativeDriver'>;
type Spring = Omit<Animated.SpringAnimationConfig, 'useNativeDriver' | 'toValue'> & { toValue: number };

/**
 * Moves a value, or puts it there at once where motion is reduced. What never ends asks `useReducedMotion` before it
 * begins; a spinner turns all the same, since nobody would know without it that something is going on.
 */
export const timing = (value: Animated.Value, config: Timing): Animated.CompositeAnimation =>
  Animated.timing(value, {
    ...config,
    ...(isMotionReduced() ? { duration: 0, delay: 0 } : null),
    useNativeDriver: hasNativeDriver,
  });

export const spring = (value: Animated.Value, config: Spring): Animated.CompositeAnimation =>
  isMotionReduced()
    ? timing(value, { toValue: config.toValue })
    : Animated.spring(value, { ...config, useNativeDriver: hasNativeDriver });

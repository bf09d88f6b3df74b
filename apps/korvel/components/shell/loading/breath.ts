import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface BreathingProps {
  active: boolean;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

export const breath = { smallest: 0.98, largest: 1.035, halfMs: 760 };

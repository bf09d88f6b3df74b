import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface FocusTrapProps {
  active: boolean;
  /** Asked for by Escape or the system's back action. */
  onEscape: () => void;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

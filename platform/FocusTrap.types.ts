import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface FocusTrapProps {
  active: boolean;
  onEscape: () => void;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

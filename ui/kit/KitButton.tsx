import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface KitButtonProps {
  label: string;
  onPress: () => void;
  tone?: 'primary' | 'secondary' | 'danger' | 'quiet';
  /** In place of the brand colour. */
  accent?: string;
  icon?: ReactNode;
  /** Turns a ring in place of the icon and takes no press. */
  busy?: boolean;
  disabled?: boolean;
  /** 40 high instead of 48. */
  compact?: boolean;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  testID?: string;
}

export function KitButton(_props: KitButtonProps) {
  return null;
}

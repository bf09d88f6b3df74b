import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface ShellCardProps {
  title: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

export function ShellCard({ children }: ShellCardProps) {
  return children;
}

import type { ReactNode } from 'react';

export interface KitListRowProps {
  icon?: ReactNode;
  iconBg?: string;
  title: string;
  subtitle?: string;
  meta?: string;
  right?: string;
  rightSub?: ReactNode;
  rightColor?: string;
  chip?: ReactNode;
  onPress?: () => void;
  /** Removes the line under the row. */
  last?: boolean;
}

export function KitListRow(_props: KitListRowProps) {
  return null;
}

import type { ReactNode } from 'react';

export interface KitSectionCardProps {
  title?: string;
  /** Shown only together with `onAction`. */
  actionLabel?: string;
  onAction?: () => void;
  accent?: string;
  children?: ReactNode;
  padded?: boolean;
}

export function KitSectionCard({ children }: KitSectionCardProps) {
  return children;
}

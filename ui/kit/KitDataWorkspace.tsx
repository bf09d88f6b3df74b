import type { ReactNode } from 'react';
import type { KitStat } from './kitStat';

export interface KitDataWorkspaceProps {
  stats?: readonly KitStat[];
  children?: ReactNode;
  aside?: ReactNode;
  maxPerRow?: number;
}

export function KitDataWorkspace({ children }: KitDataWorkspaceProps) {
  return children;
}

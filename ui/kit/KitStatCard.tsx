import type { KitStat } from './kitStat';

export interface KitStatCardProps {
  stat: KitStat;
  compact?: boolean;
  tight?: boolean;
  dense?: boolean;
}

export function KitStatCard(_props: KitStatCardProps) {
  return null;
}

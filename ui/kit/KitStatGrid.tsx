import type { KitStat } from './kitStat';

export interface KitStatGridProps {
  stats: readonly KitStat[];
  /** Accepted, without effect: all cards share one row. */
  maxPerRow?: number;
  vertical?: boolean;
}

export function KitStatGrid(_props: KitStatGridProps) {
  return null;
}

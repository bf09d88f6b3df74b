import type { ReactNode } from 'react';

export interface KitStat {
  /** Tells the cards of a grid apart, too: no two have the same. */
  label: string;
  /** Already formatted. */
  value: string;
  sub?: string;
  icon?: ReactNode;
  /** The colour of the label. */
  color: string;
  /** A background; the card then shows no border. */
  soft?: string;
  onPress?: () => void;
}

import type { ReactNode } from 'react';

export interface KitStat {
  /** Also the card's identity in its grid. */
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

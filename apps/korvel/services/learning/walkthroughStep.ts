import type { GuidedStep } from './tutorials';

export const ANY_OTHER_PAGE = '*';

export interface WalkthroughStep extends GuidedStep {
  control?: 'tile' | 'menu' | 'control';
  /** The page that somebody goes to by the menu. */
  leadsTo?: string;
  /** The page itself is what there is to see. */
  showsPage?: true;
  /** The step's place in the count, where that isn't by steps. */
  place?: { at: number; of: number };
  onUse?: () => void;
}

import type { GuidedStep } from './tutorials';

export const ANY_OTHER_PAGE = '*';

export interface WalkthroughStep extends GuidedStep {
  control?: 'tile' | 'control';
  /** Where it counts otherwise than by steps. */
  place?: { at: number; of: number };
  onUse?: () => void;
}

import type { Beep } from './beep.types';

export type { Beep } from './beep.types';

/** A phone has tones of its own. */
export const beep: Beep = {
  play: () => false,
  isSilenced: () => false,
  subscribe: () => () => undefined,
};

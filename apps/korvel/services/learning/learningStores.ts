import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

export const finishedTutorials = createJsonStore<readonly string[]>({
  key: 'korvel_learn_completed',
  owner: 'till',
  defaults: () => [],
  normalize: (value) =>
    Array.isArray(value) ? [...new Set(value.filter((id) => typeof id === 'string'))] : [],
});

export interface SavedWalkthroughs {
  /** The tour of the menu. */
  tour: { status: 'not_started' | 'paused' | 'completed'; seen: readonly string[] };
  /** `TOUR`, or the id of a tutorial that is done on the real pages. It goes on after the app was closed. */
  running?: string;
  /** The step that somebody is at, by what runs. */
  steps: Readonly<Record<string, number>>;
}

const NONE: SavedWalkthroughs = { tour: { status: 'not_started', seen: [] }, steps: {} };

export const savedWalkthroughs = createJsonStore<SavedWalkthroughs>({
  key: 'korvel.guided-walkthrough.v1',
  owner: 'till',
  defaults: () => NONE,
  normalize: (stored) => ({ ...NONE, ...(stored as Partial<SavedWalkthroughs>) }),
});

/** The walkthrough of all that the menu leads to. */
export const TOUR = 'tour';

/** The tutorial that takes somebody from an empty shop to the first receipt. */
export const FIRST_SALE = 'pos-first-sale';

import type { ActivitySource } from './activitySource';

// A file `…Activities.ts` beside its domain is found by itself.
const found = require.context('..', true, /\/\w+Activities\.ts$/);

/** Whatever tells of what happened in a branch: the timeline, Home and the phone that watches ask no other. */
export const activitySources: readonly ActivitySource[] = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, ActivitySource>));

export const activityTitles: readonly string[] = activitySources.flatMap(({ titles = [] }) => titles);

import type { NoticeSource } from '@/apps/korvel/offline/notifications/notice';
import { isAllowedHere } from '@/apps/korvel/offline/session/rightsHere';
import type { ActivitySource } from './activitySource';

// A file `…News.ts` or `…Activities.ts` beside its domain is found by itself.
const found = require.context('..', true, /\/\w+(News|Activities)\.ts$/);

/** Whatever tells of what happened in a branch: the timeline, Home and the phone that watches ask no other. */
const activitySources: readonly ActivitySource[] = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, ActivitySource | NoticeSource>))
  .filter((source) => 'read' in source);

/** The sources that whoever works here may read; for an answer that is passed on, those that everybody may. */
export async function sourcesHere(isPassedOn = false): Promise<ActivitySource[]> {
  const asked = await Promise.all(
    activitySources.map(
      async (source) => !source.for || (!isPassedOn && (await isAllowedHere(...source.for))),
    ),
  );
  return activitySources.filter((_, index) => asked[index]);
}

export const activityTitles: readonly string[] = activitySources.flatMap(({ titles = [] }) => titles);

import type { ActivityCategory } from '@/apps/korvel/offline/audit/activityCategory';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { searchForm } from '@/platform/values/searchForm';
import type { ActivityEvent } from './activityEvent';
import { sourcesHere } from './activitySources';
import { onlyWatches } from './recordsFromAfar';

/** The change bus calls by these whatever the feed tells of. */
export const activityDomains = [
  'transactions',
  'inventory',
  'timeline',
  'customers',
  'credit',
  'payroll',
] as const;

const newestFirst = (a: ActivityEvent, b: ActivityEvent) =>
  b.createdAt.localeCompare(a.createdAt) || b.id.localeCompare(a.id);

/** The last entry of a page, and those of the same moment that were shown with it. */
interface Place {
  at: string;
  shown: readonly string[];
}

/** Later than any. */
const NOW = '9999-12-31T00:00:00.000Z';

export interface ActivityQuery {
  /** The `next` of the page before. */
  after?: string | null;
  limit?: number;
  /** The earliest and the latest time that is wanted. */
  from?: string;
  until?: string;
  /** Absent: all of them. */
  categories?: readonly ActivityCategory[];
  search?: string;
  /** How records say the same, for whoever reads them in another language. */
  toldAs?: readonly string[];
  /** Reads also what other devices have told the cloud. */
  hasOthers?: boolean;
  /** Others than whoever asks will see it: it leaves out what only some may. */
  isPassedOn?: boolean;
  /** The branch is another one than that of this device. */
  isElsewhere?: boolean;
}

/**
 * Reads what happened in a branch, newest first, a page at a time and as far back as the device knows. A
 * source that can't be read leaves the others alone.
 */
export async function pageActivities(
  branch: BranchScope,
  {
    after,
    limit = 50,
    from = '',
    until = NOW,
    categories,
    search = '',
    toldAs = [],
    hasOthers,
    isPassedOn,
    isElsewhere = false,
  }: ActivityQuery = {},
): Promise<{ events: ActivityEvent[]; next: string | null }> {
  const place: Place = after ? JSON.parse(after) : { at: until, shown: [] };
  const shown = new Set(place.shown);
  // One more than asked for tells whether there is another page.
  const page = {
    from,
    until: place.at,
    limit: limit + shown.size + 1,
    categories,
    search: searchForm(search),
    toldAs: toldAs.map((text) => searchForm(text)),
    hasOthers,
    isFromAfar: isElsewhere || (await onlyWatches()),
  };
  const asked = (await sourcesHere(isPassedOn)).filter(
    ({ tells, isOfDevice }) =>
      (!tells || !categories || categories.includes(tells)) && !(isOfDevice && isElsewhere),
  );
  const found = await Promise.all(asked.map((source) => source.read(branch, page).catch(() => [])));
  // The cloud tells of what this device did as well: each event counts once.
  const known = new Map(found.flat().map((event) => [event.id, event]));
  const left = [...known.values()].filter(({ id }) => !shown.has(id)).sort(newestFirst);
  const events = left.slice(0, limit);
  const last = events.at(-1);
  if (!last || left.length <= limit) return { events, next: null };
  const together = events.filter(({ createdAt }) => createdAt === last.createdAt).map(({ id }) => id);
  const before = last.createdAt === place.at ? place.shown : [];
  return { events, next: JSON.stringify({ at: last.createdAt, shown: [...before, ...together] }) };
}

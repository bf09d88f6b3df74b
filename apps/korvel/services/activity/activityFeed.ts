import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from './activityEvent';
import { activitySources } from './activitySources';

/** The change bus calls by these whatever the feed tells of. */
export const activityDomains = ['transactions', 'inventory', 'timeline'] as const;

const newestFirst = (a: ActivityEvent, b: ActivityEvent) =>
  b.createdAt.localeCompare(a.createdAt) || b.id.localeCompare(a.id);

/** The last entry of a page, and those of the same moment that were shown with it. */
interface Place {
  at: string;
  shown: readonly string[];
}

const NOW = '9999';

/**
 * What happened in a branch, newest first, a page at a time and as far back as the device knows. `from` is the earliest time that
 * is wanted. A source that can't be read leaves the others alone.
 */
export async function pageActivities(
  branch: BranchScope,
  { after, limit = 50, from = '' }: { after?: string | null; limit?: number; from?: string } = {},
): Promise<{ events: ActivityEvent[]; next: string | null }> {
  const place: Place = after ? JSON.parse(after) : { at: NOW, shown: [] };
  const shown = new Set(place.shown);
  // One more than asked for tells whether there is another page.
  const page = { until: place.at, limit: limit + shown.size + 1 };
  const found = await Promise.all(activitySources.map((read) => read(branch, page).catch(() => [])));
  const left = found
    .flat()
    .filter(({ id, createdAt }) => !shown.has(id) && createdAt >= from)
    .sort(newestFirst);
  const events = left.slice(0, limit);
  const last = events.at(-1);
  if (!last || left.length <= limit) return { events, next: null };
  const together = events.filter(({ createdAt }) => createdAt === last.createdAt).map(({ id }) => id);
  const before = last.createdAt === place.at ? place.shown : [];
  return { events, next: JSON.stringify({ at: last.createdAt, shown: [...before, ...together] }) };
}

import type { ActivityCategory } from '@/apps/korvel/offline/audit/activityCategory';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ActivityEvent } from './activityEvent';

export type ActivityCounts = Readonly<Partial<Record<ActivityCategory, number>>>;

export interface ActivityPage {
  /** Nothing earlier, and nothing later. */
  from: string;
  until: string;
  limit: number;
  /** In the form that searches are compared in. */
  search: string;
  toldAs: readonly string[];
  categories?: readonly ActivityCategory[];
  /** Reads also what other devices have told the cloud. */
  hasOthers?: boolean;
}

/**
 * Tells what happened in one domain: a file `…Activities.ts` beside it. Each reads by the index of its times,
 * newest first, so that a page of the feed costs the same after years.
 */
export interface ActivitySource {
  /** Absent: of any category. */
  tells?: ActivityCategory;
  /** The titles that it gives its own entries. The trail's have their own words. */
  titles?: readonly string[];
  /** The parts of the branch's sums that count what it tells. */
  sums?: Partial<Record<ActivityCategory, readonly string[]>>;
  /** The same as the cloud counts it, with what other devices did; undefined where it can't be asked. */
  countAll?(branch: BranchScope, period: Period): Promise<ActivityCounts | undefined>;
  read(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]>;
}

export const newestOf = (
  { from, until, limit }: ActivityPage,
  where = '1',
  params: readonly string[] = [],
) => ({
  where: `created_at <= ? AND created_at >= ? AND ${where}`,
  params: [until, from, ...params],
  order: 'created_at DESC, id DESC',
  limit,
});

export const isCalledSo = (title: string, { search, toldAs }: ActivityPage): boolean =>
  title.includes(search) || toldAs.includes(title);

const AT_ONCE = 200;
/** More than the cloud tells in one answer. */
const MOST_AT_ONCE = 1000;

const isFound = (
  { title, description, sourceId, category }: ActivityEvent,
  { search, toldAs, categories }: ActivityPage,
) => {
  if (categories && !categories.includes(category)) return false;
  const said = searchForm(title, description, sourceId);
  return [search, ...toldAs].some((words) => said.includes(words));
};

/** So many entries are read until enough of them are wanted; more each time, since what was passed over is counted again. */
export async function findAmong(
  page: ActivityPage,
  read: (limit: number, offset: number) => Promise<ActivityEvent[]>,
): Promise<ActivityEvent[]> {
  if (!page.search && !page.categories) return read(page.limit, 0);
  const found: ActivityEvent[] = [];
  let offset = 0;
  for (let atOnce = AT_ONCE; found.length < page.limit; atOnce = Math.min(2 * atOnce, MOST_AT_ONCE)) {
    const events = await read(atOnce, offset);
    found.push(...events.filter((event) => isFound(event, page)));
    if (events.length < atOnce) break;
    offset += atOnce;
  }
  return found.slice(0, page.limit);
}

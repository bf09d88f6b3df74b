import type { ActivityCategory } from '@/apps/korvel/offline/audit/activityCategory';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { BusinessRecord, RecordQuery } from '@/apps/korvel/offline/store/businessRecord';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isFoundIn } from '@/platform/values/searchForm';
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
  /** This device keeps none of the branch's sales, stock and customers, or only older ones: the cloud tells of them. */
  isFromAfar?: boolean;
}

/**
 * Tells what happened in one domain: a file `…Activities.ts` beside it. Each reads by the index of its times,
 * newest first, so that a page of the feed costs the same after years.
 */
export interface ActivitySource {
  /** Any one of these rights; absent: whoever may open the timeline. */
  for?: readonly PermissionKey[];
  /** Absent: of any category. */
  tells?: ActivityCategory;
  /** It tells of this device, whatever branch is asked for. */
  isOfDevice?: true;
  /** The titles that it gives its own entries. The trail's have their own words. */
  titles?: readonly string[];
  /** The parts of the branch's sums that count what it tells. */
  sums?: Partial<Record<ActivityCategory, readonly string[]>>;
  /** In place of `sums`, for a source that `tells` of one category: how much it lists between two times. */
  count?(branch: BranchScope, times: Pick<ActivityPage, 'from' | 'until'>): Promise<number>;
  /** The same as the cloud counts it, with what other devices did; undefined where it can't be asked. */
  countAll?(branch: BranchScope, period: Period): Promise<ActivityCounts | undefined>;
  read(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]>;
}

export const madeBetween = ({ from, until }: Pick<ActivityPage, 'from' | 'until'>) => ({
  where: 'created_at <= ? AND created_at >= ?',
  params: [until, from],
});

export const newestOf = (page: ActivityPage, where = '1', params: readonly string[] = []) => {
  const made = madeBetween(page);
  return {
    where: `${made.where} AND ${where}`,
    params: [...made.params, ...params],
    order: 'created_at DESC, id DESC',
    limit: page.limit,
  };
};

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
  return [search, ...toldAs].some((words) => isFoundIn([title, description, sourceId], words));
};

/** What doesn't hold the longest word of a search needn't be read for it. */
export const longestWord = (search: string): string =>
  search.split(' ').reduce((longest, word) => (word.length > longest.length ? word : longest), '');

/**
 * So many entries are read until enough of them are wanted; more each time, since what was passed over is counted again. `among` leaves
 * out what another source tells.
 */
export async function findAmong(
  page: ActivityPage,
  read: (limit: number, offset: number) => Promise<ActivityEvent[]>,
  among?: (events: ActivityEvent[]) => Promise<ActivityEvent[]>,
): Promise<ActivityEvent[]> {
  if (!page.search && !page.categories && !among) return read(page.limit, 0);
  const found: ActivityEvent[] = [];
  let offset = 0;
  for (let atOnce = AT_ONCE; found.length < page.limit; atOnce = Math.min(2 * atOnce, MOST_AT_ONCE)) {
    const events = await read(atOnce, offset);
    const own = among ? await among(events) : events;
    found.push(...own.filter((event) => isFound(event, page)));
    if (events.length < atOnce) break;
    offset += atOnce;
  }
  return found.slice(0, page.limit);
}

interface Kind<R extends BusinessRecord> {
  find(scope: BranchScope, query: RecordQuery): Promise<R[]>;
  count(scope: BranchScope, query: RecordQuery): Promise<number>;
}

/** A source whose entries are records, each of which happened once: it counts them as it lists them. */
export function activitiesOf<R extends BusinessRecord>({
  kind,
  by,
  where = '1',
  activities,
  ...source
}: Required<Pick<ActivitySource, 'tells' | 'titles'>> &
  Pick<ActivitySource, 'for'> & {
    kind: Kind<R>;
    /** The column of their times, which has an index. */
    by: string;
    where?: string;
    activities(records: readonly R[], branch: BranchScope): Promise<ActivityEvent[]>;
  }): ActivitySource {
  const between = ({ from, until }: Pick<ActivityPage, 'from' | 'until'>) => ({
    where: `${by} BETWEEN ? AND ? AND ${where}`,
    params: [from, until],
  });
  return {
    ...source,
    count: (branch, times) => kind.count(branch, between(times)),
    read: (branch, page) =>
      findAmong(page, async (limit, offset) => {
        const newest = { order: `${by} DESC, id DESC`, limit, offset };
        return activities(await kind.find(branch, { ...between(page), ...newest }), branch);
      }),
  };
}

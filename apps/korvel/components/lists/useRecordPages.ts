import { useEffect, useRef, useState } from 'react';
import { type Loaded, type LoadedSource, useLoaded } from '@/apps/korvel/components/sync/useLoaded';

/** The records that a list shows: all that there are, or the first ones and a way to more. */
export type FoundRecords<R> = Loaded<readonly R[]> & {
  /** The number of all records, also of those that are not loaded. Absent until they are counted. */
  total?: number;
  /** They are being counted: the number keeps its place above the list. */
  isCounting?: boolean;
  /** Absent when the last record is shown. */
  more?: () => void;
  /** Reads all records, for a file or for whoever selects all of them. */
  all?: () => Promise<readonly R[]>;
  /**
   * Reads the ids of all records, for a list whose thousands would take long to read whole only to be ticked.
   */
  ids?: () => Promise<readonly string[]>;
};

interface Page<R> {
  records: readonly R[];
  next: string | null;
}

export interface PageSource<R> extends Omit<LoadedSource<unknown>, 'load' | 'known'> {
  /** The records behind a place, or the first ones; a store's `page` answers like this. */
  page: (after: string | null, limit: number) => Promise<Page<R>>;
  count?: () => Promise<number>;
  ids?: () => Promise<readonly string[]>;
}

const PAGE_SIZE = 50;
const PAGE_OF_ALL = 500;

async function readAll<R>(page: PageSource<R>['page']): Promise<R[]> {
  const records: R[] = [];
  for (let after: string | null = null; ; ) {
    const found: Page<R> = await page(after, PAGE_OF_ALL);
    records.push(...found.records);
    if (found.next === null || found.next === after) return records;
    after = found.next;
  }
}

function withRecords<R>(first: Loaded<Page<R>>, records: readonly R[]): Loaded<readonly R[]> {
  if (first.state === 'loading') return first;
  return first.state === 'ready' || first.value
    ? { ...first, value: records }
    : { ...first, value: undefined };
}

/** Opens a list of 50,000 as fast as one of 50: it reads what is shown, and goes on where the person scrolls to. */
export function useRecordPages<R>({ page, count, ids, ...source }: PageSource<R>): FoundRecords<R> {
  const question = JSON.stringify([source.of, source.by]);
  const shown = useRef({ question, count: 0 });
  const isReading = useRef(false);
  // Pages read later belong to the first part that they continue: a change has all of it read anew, in one go.
  const [added, setAdded] = useState<{ to: Page<R>; page: Page<R> }>();

  const first = useLoaded({
    ...source,
    load: () =>
      page(null, Math.max(PAGE_SIZE, shown.current.question === question ? shown.current.count : 0)),
  });
  const start = first.value;
  const rest = added && added.to === start ? added.page : undefined;
  const records = [...(start?.records ?? []), ...(rest?.records ?? [])];
  const next = (rest ?? start)?.next ?? null;
  // A list that shows all records needs no second look through the whole store.
  const counted = useLoaded({
    ...source,
    of: next === null ? undefined : source.of,
    load: async () => count?.(),
  });
  const total = next === null && start && count ? records.length : counted.value;

  const shownCount = records.length;
  useEffect(() => {
    shown.current = { question, count: shownCount };
  }, [question, shownCount]);

  async function more() {
    if (!start || next === null || isReading.current) return;
    isReading.current = true;
    const found = await page(next, PAGE_SIZE).catch(() => undefined);
    isReading.current = false;
    // After a failure, the next scroll asks again.
    if (!found) return;
    setAdded({ to: start, page: { ...found, records: [...(rest?.records ?? []), ...found.records] } });
  }

  return {
    ...withRecords(first, records),
    total,
    isCounting: count !== undefined && counted.state === 'loading' && next !== null,
    more: next === null ? undefined : more,
    all: () => readAll(page),
    ids,
  };
}

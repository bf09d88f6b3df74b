import { keyValueStore } from '@/platform/storage/keyValueStore';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { layoutsIn } from './tableLayouts';

/** The place where an earlier version kept records: whole lists in one JSON value. */
export interface Earlier<R> {
  key: string;
  list: string;
  /**
   * Makes today's record of one of them, under an id that follows from its own; nothing for one that can't be
   * read.
   */
  as(known: Readonly<Record<string, unknown>>): R | undefined;
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function valueIn(text: string | null): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text ?? 'null');
    return isObject(value) ? value : {};
  } catch {
    return {};
  }
}

/**
 * Stores the records of the list as rows, once. The list itself is removed at the next start, when the rows are surely
 * stored: what has been deleted meanwhile does not come back, and nothing stays behind that no reset would find.
 */
export async function takeEarlierList<R>(
  sql: SqlExecutor,
  table: string,
  { key, list, as }: Earlier<R>,
  store: (records: R[]) => Promise<unknown>,
): Promise<void> {
  const part = `${table} earlier`;
  const state = (await layoutsIn(sql)).get(part);
  if (state === 'gone') return;
  const text = await keyValueStore.getItem(key).catch(() => undefined);
  // No shop stays closed for a list that can't be read: the next start asks again.
  if (text === undefined) return;
  const value = valueIn(text);
  const known = Array.isArray(value[list]) ? value[list].filter(isObject) : [];
  if (state !== 'taken') await store(known.flatMap((record) => as(record) ?? []));
  else if (list in value) {
    await keyValueStore.withLock(key, async () => {
      const { [list]: _taken, ...rest } = valueIn(await keyValueStore.getItem(key));
      await keyValueStore.setItem(key, JSON.stringify(rest));
    });
  }
  const next = state !== 'taken' && known.length > 0 ? 'taken' : 'gone';
  await sql.run('INSERT OR REPLACE INTO layouts VALUES (?, ?)', [part, next]);
}

import type { SqlExecutor } from '@/platform/storage/sqlite';
import { leftToCount } from './additions';
import { namesIn } from './madeNames';
import { layoutsIn } from './tableLayouts';

const STATE = `
  SELECT 'made' AS about, name, NULL AS layout FROM sqlite_schema
  UNION ALL SELECT 'layout', name, layout FROM layouts
  UNION ALL SELECT 'to count', kind, NULL FROM figures_to_count`;

interface Line {
  about: 'made' | 'layout' | 'to count';
  name: string;
  layout: string;
}

const refuse = () => Promise.reject(new Error('There is something to do.'));

/** Only tables: an index or a trigger of an earlier version may do something else under the same name. */
const MAKES_MISSING = /^\s*CREATE TABLE IF NOT EXISTS (\w+)/;

/**
 * Whether the file has all tables as this version wants them, which is so at nearly every start. One question
 * tells that; a transaction needs five, and a slow phone waits for each. `wanted` is only asked after the
 * answer: on a first visit that takes long, and code that is loaded meanwhile declares more tables.
 */
export async function areInOrder(
  sql: SqlExecutor,
  wanted: () => ReadonlyArray<{ prepare(sql: SqlExecutor): Promise<void> }>,
): Promise<boolean> {
  try {
    const lines = await sql.all<Line>(STATE);
    const of = (wanted: Line['about']) => lines.filter(({ about }) => about === wanted);
    const made = new Set(of('made').map(({ name }) => name));
    const looking: SqlExecutor = {
      // To make a table that is there already does nothing.
      run: async (text) => (made.has(MAKES_MISSING.exec(text)?.[1] ?? '') ? { changes: 0 } : refuse()),
      all: refuse,
      first: refuse,
      script: refuse,
    };
    namesIn.tell(looking, made);
    layoutsIn.tell(looking, new Map(of('layout').map(({ name, layout }) => [name, layout])));
    leftToCount.tell(looking, new Set(of('to count').map(({ name }) => name)));
    for (const table of wanted()) await table.prepare(looking);
    return true;
  } catch {
    // Whatever is wrong, the transaction that follows mends it or tells.
    return false;
  }
}

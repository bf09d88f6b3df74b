import type { SqlExecutor } from '@/platform/storage/sqlite';
import { readOnce } from './readOnce';

export const namesIn = readOnce(async (sql): Promise<ReadonlySet<string>> => {
  const row = await sql.first<{ names: string | null }>(
    "SELECT group_concat(name, ' ') AS names FROM sqlite_schema",
  );
  return new Set(row?.names?.split(' '));
});

/**
 * Whether the file had such a table, index or trigger when this transaction first asked for any. A start asks for dozens, and
 * a slow phone's page spends as long on each question as on drawing a button.
 */
export const isMade = async (sql: SqlExecutor, name: string): Promise<boolean> =>
  (await namesIn(sql)).has(name);

import type { SqlValue } from '@/platform/storage/sqlite';

// What people look for among the records of years: every three letters of the column `search` stand in an index of their own.

/** An index reads none of the records that stay; what stands in more of them is soon met in the order of the list. */
const MOST_LOOKED_UP = 1000;

/** The file itself keeps the words in step with the records, whoever writes those. */
export const wordsIndexOf = (table: string) => ({
  name: `${table}_words`,
  column: 'search',
  sql: `CREATE VIRTUAL TABLE IF NOT EXISTS ${table}_words
      USING fts5 (search, tokenize = 'trigram', content = '', contentless_delete = 1);
    INSERT INTO ${table}_words (rowid, search) SELECT rowid, search FROM ${table};
    CREATE TRIGGER ${table}_words_insert AFTER INSERT ON ${table} BEGIN
      INSERT INTO ${table}_words (rowid, search) VALUES (NEW.rowid, NEW.search); END;
    CREATE TRIGGER ${table}_words_update AFTER UPDATE OF search ON ${table} WHEN OLD.search IS NOT NEW.search BEGIN
      DELETE FROM ${table}_words WHERE rowid = OLD.rowid;
      INSERT INTO ${table}_words (rowid, search) VALUES (NEW.rowid, NEW.search); END;
    CREATE TRIGGER ${table}_words_delete AFTER DELETE ON ${table} BEGIN
      DELETE FROM ${table}_words WHERE rowid = OLD.rowid; END`,
});

type Read = (sql: string, params: SqlValue[]) => Promise<Array<{ count: number; places: string }>>;

/** What finds the records of a table with such words whose column `search` holds a text. */
export async function whereFound(
  table: string,
  text: string,
  read: Read,
): Promise<{ where: string; params: SqlValue[] }> {
  const anywhere = { where: 'instr(search, ?) > 0', params: [text] };
  if ([...text].length < 3) return anywhere;
  // Under the name of the records: it waits for their columns as they do.
  const [found] = await read(
    `SELECT count(*) AS count, json_group_array(place) AS places FROM (
       SELECT rowid AS place FROM ${table}_words ${table} WHERE search MATCH ? LIMIT ${MOST_LOOKED_UP + 1})`,
    [`"${text.replaceAll('"', '""')}"`],
  );
  return found && found.count <= MOST_LOOKED_UP
    ? { where: 'rowid IN (SELECT value FROM json_each(?))', params: [found.places] }
    : anywhere;
}

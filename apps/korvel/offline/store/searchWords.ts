import type { SqlValue } from '@/platform/storage/sqlite';

// The index for searches among the records of years: every three letters of the column `search` stand in it.
// It knows the records by their places in the file: whoever lets SQLite vacuum that has to make the indexes
// anew.

/** An index reads none of the records that stay; what stands in more of them is soon met in the order of the list. */
export const MOST_LOOKED_UP = 1000;

/** The file itself keeps the words in step with the records from then on, whoever writes those. */
export const wordsIndexOf = (table: string) => ({
  name: `${table}_words`,
  column: 'search',
  sql: `CREATE VIRTUAL TABLE IF NOT EXISTS ${table}_words
      USING fts5 (search, tokenize = 'trigram', content = '', contentless_delete = 1);
    CREATE TRIGGER ${table}_words_insert AFTER INSERT ON ${table} BEGIN
      INSERT INTO ${table}_words (rowid, search) VALUES (NEW.rowid, NEW.search); END;
    CREATE TRIGGER ${table}_words_update AFTER UPDATE OF search ON ${table} WHEN OLD.search IS NOT NEW.search BEGIN
      DELETE FROM ${table}_words WHERE rowid = OLD.rowid;
      INSERT INTO ${table}_words (rowid, search) VALUES (NEW.rowid, NEW.search); END;
    CREATE TRIGGER ${table}_words_delete AFTER DELETE ON ${table} BEGIN
      DELETE FROM ${table}_words WHERE rowid = OLD.rowid; END`,
});

const ROWS_OF_A_PART = 2000;

/**
 * The statements that bring in the words of the records up to a place: in parts, since a till may want to
 * sell between two of them.
 */
export const earlierWords = (table: string, newest: number) =>
  Array.from({ length: Math.ceil(newest / ROWS_OF_A_PART) }, (_, part) => ({
    column: 'search',
    isPart: true as const,
    sql: `INSERT INTO ${table}_words (rowid, search) SELECT rowid, search FROM ${table} record
      WHERE rowid > ${part * ROWS_OF_A_PART} AND rowid <= ${Math.min(newest, (part + 1) * ROWS_OF_A_PART)}
        AND NOT EXISTS (SELECT 1 FROM ${table}_words known WHERE known.rowid = record.rowid)`,
  }));

type Read = (sql: string, params: SqlValue[]) => Promise<Array<{ count: number; places: string }>>;

interface Found {
  where: string;
  params: SqlValue[];
  /**
   * Stands behind the name of the table: few records are read by their places, whatever index has them in
   * order.
   */
  hint: string;
}

/** The end of a text says most: numbers begin alike, and each letter more is looked up for all records that have it. */
const LETTERS_OF_AN_END = 5;
export const endOf = (text: string): string => [...text].slice(-LETTERS_OF_AN_END).join('');

/** Asks such an index for these very letters. */
export const lettersToMatch = (letters: string): string => `"${letters.replaceAll('"', '""')}"`;

/** So many of those that hold its end say whether the whole text is any rarer: to look that up takes longer than all else. */
const ASKED = 40;

/** The condition that finds the records whose column `search` holds a text, in a table with such words. */
export async function whereFound(table: string, text: string, read: Read): Promise<Found> {
  const holds = 'instr(search, ?) > 0';
  const parts = [...text].length < 3 ? [] : new Set([endOf(text), text]);
  for (const part of parts) {
    // The table of words bears the name of the records' here: so this waits for their columns, too.
    const [found] = await read(
      `SELECT count(*) AS count, json_group_array(place) AS places FROM (
         SELECT rowid AS place FROM ${table}_words ${table} WHERE search MATCH ? LIMIT ${MOST_LOOKED_UP + 1})`,
      [lettersToMatch(part)],
    );
    if (found && found.count <= MOST_LOOKED_UP) {
      const where = `rowid IN (SELECT value FROM json_each(?)) AND ${holds}`;
      return { where, params: [found.places, text], hint: ' NOT INDEXED' };
    }
    if (!found || part === text) break;
    const places: number[] = JSON.parse(found.places);
    const some = places.filter((_, index) => index % Math.ceil(MOST_LOOKED_UP / ASKED) === 0);
    const [whole] = await read(
      `SELECT count(*) AS count, '' AS places FROM ${table} NOT INDEXED
       WHERE rowid IN (SELECT value FROM json_each(?)) AND ${holds}`,
      [JSON.stringify(some), text],
    );
    if (whole && whole.count > ASKED / 4) break;
  }
  return { where: holds, params: [text], hint: '' };
}

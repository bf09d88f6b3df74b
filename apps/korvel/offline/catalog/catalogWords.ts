import {
  declareTable,
  readRows,
  type Together,
  writeTogether,
} from '@/apps/korvel/offline/store/businessFile';
import { isQuiet, noteUse, quiet } from '@/apps/korvel/offline/store/quietTime';
import { endOf, lettersToMatch, MOST_LOOKED_UP } from '@/apps/korvel/offline/store/searchWords';
import { isStoredBefore } from '@/apps/korvel/offline/store/tableLayouts';
import { runAfterInteractions } from '@/platform/app/background';
import './catalogItemRecords';

// Which items hold three letters in a row: a search for a rare word looks at those alone, not at every item of the branch.
//
// To bring in words takes a third of the time that an import of thousands takes itself. So the file only notes which items are
// new, and a search goes through those as well, until the words of most are brought in while nobody waits.

/** Raised with every change of what follows: all items then count as new. */
const LAYOUT = '1';

/** On a slow phone a step takes as long as a tap may wait. */
const ITEMS_OF_A_STEP = 50;

/**
 * Stands in place of all items that were there before: to list 20,000 of them would keep the first start
 * after an update waiting.
 */
const ALL = -1;

const noteNew = (row: string) =>
  `INSERT INTO catalog_new_words VALUES (${row}.rowid) ON CONFLICT DO NOTHING;`;

declareTable({
  name: 'catalog_words',
  async prepare(sql) {
    if (await isStoredBefore(sql, 'catalog_words', LAYOUT)) return;
    await sql.script(`
      DROP TRIGGER IF EXISTS catalog_words_after_insert;
      DROP TRIGGER IF EXISTS catalog_words_after_delete;
      DROP TABLE IF EXISTS catalog_words;
      DROP TABLE IF EXISTS catalog_new_words;
      CREATE VIRTUAL TABLE catalog_words
        USING fts5 (search, tokenize = 'trigram', content = '', contentless_delete = 1);
      CREATE TABLE catalog_new_words (place INTEGER PRIMARY KEY);
      CREATE TRIGGER catalog_words_after_insert AFTER INSERT ON catalog_items BEGIN ${noteNew('NEW')} END;
      CREATE TRIGGER catalog_words_after_delete AFTER DELETE ON catalog_items BEGIN ${noteNew('OLD')} END;
      INSERT INTO catalog_new_words VALUES (${ALL});
      INSERT OR REPLACE INTO layouts VALUES ('catalog_words', '${LAYOUT}')`);
  },
});

/** Brings in the words of some new items. Answers whether there are more. */
const bringInSome = () =>
  writeTogether(async ({ sql }) => {
    const { changes } = await sql.run('DELETE FROM catalog_new_words WHERE place = ?', [ALL]);
    if (changes > 0) {
      await sql.run(
        'INSERT INTO catalog_new_words SELECT rowid FROM catalog_items WHERE true ON CONFLICT DO NOTHING',
      );
    }
    const rows = await sql.all<{ place: number }>('SELECT place FROM catalog_new_words LIMIT ?', [
      ITEMS_OF_A_STEP,
    ]);
    const places = JSON.stringify(rows.map(({ place }) => place));
    const among = 'IN (SELECT value FROM json_each(?))';
    await sql.run(`DELETE FROM catalog_words WHERE rowid ${among}`, [places]);
    await sql.run(
      `INSERT INTO catalog_words (rowid, search)
       SELECT rowid, name_form || ' ' || search_text FROM catalog_items WHERE rowid ${among}`,
      [places],
    );
    await sql.run(`DELETE FROM catalog_new_words WHERE place ${among}`, [places]);
    return rows.length === ITEMS_OF_A_STEP;
  });

/** `rest` comes before each step: a till may want to sell between two of them. */
export async function bringInWords(rest = async () => {}): Promise<void> {
  do await rest();
  while (await bringInSome());
}

async function restUntilQuiet() {
  if (!isQuiet()) await quiet();
  await new Promise<void>(runAfterInteractions);
}

let isBringing = false;

/** A file that fails here is told of by whoever needs it; the next search goes on. */
function bringInLater() {
  if (isBringing) return;
  isBringing = true;
  void bringInWords(restUntilQuiet)
    .catch(() => undefined)
    .finally(() => {
      isBringing = false;
    });
}

/**
 * The places of some items, as a list in JSON, among which are all that a word finds, by themselves or by their category.
 * Undefined where there may be many.
 */
async function placesOf(businessId: string, word: string, together?: Together): Promise<string | undefined> {
  const [found] = await readRows<{ count: number; places: string; isUnlisted: number; hasNew: number }>(
    `SELECT count(*) AS count, json_group_array(place) AS places,
       EXISTS (SELECT 1 FROM catalog_new_words WHERE place = ${ALL}) AS isUnlisted,
       EXISTS (SELECT 1 FROM catalog_new_words LIMIT 1 OFFSET ${ITEMS_OF_A_STEP}) AS hasNew
     FROM (
       SELECT place FROM catalog_new_words
       UNION ALL SELECT rowid FROM catalog_words WHERE search MATCH ?
       UNION ALL SELECT rowid FROM catalog_items WHERE category IN (
         SELECT number FROM categories JOIN catalog_numbers n ON n.name = id
         WHERE business_id = ? AND instr(name_form, ?) > 0)
       LIMIT ${MOST_LOOKED_UP + 1})`,
    [lettersToMatch(endOf(word)), businessId, word],
    together,
  );
  noteUse();
  if (found?.isUnlisted || found?.hasNew) bringInLater();
  return found && !found.isUnlisted && found.count <= MOST_LOOKED_UP ? found.places : undefined;
}

/** Finds the items that one of several words names. A rare word is enough, and the longest are rare. */
export async function findPlaces(
  businessId: string,
  words: readonly string[],
  together?: Together,
): Promise<string | undefined> {
  const long = words.filter((word) => [...word].length >= 3).sort((a, b) => b.length - a.length);
  for (const word of long.slice(0, 2)) {
    const places = await placesOf(businessId, word, together);
    if (places) return places;
  }
  return undefined;
}

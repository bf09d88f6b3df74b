import { findItems } from '@/apps/korvel/offline/catalog/catalogItemRecords';
import { catalogCondition } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { readRows } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { searchForm } from '@/platform/values/searchForm';

// Pictures that somebody has named after their products find them by themselves.

const lettersOf = (text: string | undefined) => searchForm(text).replace(/[^a-z0-9]/g, '');
/** Only a file's name loses its ending: a bottle of 1.5L keeps all of its name. */
const keyOf = (fileName: string) =>
  lettersOf(fileName.replace(/\.(jpe?g|png|webp|hei[cf]|avif|gif|bmp|tiff?)$/i, ''));

/** Shorter ones are part of everything. */
const LETTERS_OF_A_PART = 4;
const isPartOfOther = (name: string, key: string) =>
  Math.min(name.length, key.length) >= LETTERS_OF_A_PART && (name.includes(key) || key.includes(name));

type Named = Pick<CatalogItem, 'name' | 'sku' | 'barcode'>;

/** The one whose name or code the file bears; else the one whose name is part of the file's, or the other way round. */
function matchPhotoToProduct<Item extends Named>(fileName: string, items: readonly Item[]): Item | undefined {
  const key = keyOf(fileName);
  if (!key) return undefined;
  const same = items.filter(({ name, sku, barcode }) =>
    [name, sku, barcode].some((text) => lettersOf(text) === key),
  );
  if (same.length === 1) return same[0];
  const near = items.filter(({ name }) => isPartOfOther(lettersOf(name), key));
  return near.length === 1 ? near[0] : undefined;
}

interface ListedName {
  row: number;
  name_form: string;
  search_text: string;
}

const PART = 2000;
/** Two are as good as many: the picture is nobody's then. */
const ENOUGH_NEAR = 2;

/**
 * The products that pictures are named after, in the order of the pictures; undefined where none or several are. However
 * many products there are, they are read a part at a time, and off the index of their names.
 */
export async function findPhotographed(
  scope: BranchScope & { isMenu?: boolean },
  fileNames: readonly string[],
): Promise<Array<CatalogItem | undefined>> {
  const wanted = fileNames.map((fileName) => ({
    fileName,
    key: keyOf(fileName),
    rows: new Set<number>(),
    near: 0,
  }));
  const { sql, params } = await catalogCondition(scope);
  let last: ListedName | undefined = { row: 0, name_form: '', search_text: '' };
  while (last) {
    const listed: ListedName[] = await readRows<ListedName>(
      `SELECT rowid AS row, name_form, search_text FROM catalog_items
       WHERE ${sql} AND photo IS NOT NULL AND (name_form, search_text, rowid) > (?, ?, ?)
       ORDER BY name_form, search_text, rowid LIMIT ${PART}`,
      [...params, last.name_form, last.search_text, last.row],
    );
    for (const { row, name_form, search_text } of listed) {
      const name = lettersOf(name_form);
      const words = [name, ...search_text.split(' ').map(lettersOf)];
      for (const picture of wanted) {
        const isNear = picture.near < ENOUGH_NEAR && isPartOfOther(name, picture.key);
        if (isNear) picture.near += 1;
        if (isNear || (picture.key && words.includes(picture.key))) picture.rows.add(row);
      }
    }
    last = listed.length === PART ? listed.at(-1) : undefined;
  }
  const rows = new Set(wanted.flatMap((picture) => [...picture.rows]));
  const found = await findItems({ where: { sql: `rowid IN (${[...rows].join()})`, params: [] } });
  const itemAt = new Map(found.map(({ item, place }) => [place.at(-1), item]));
  return wanted.map((picture) =>
    matchPhotoToProduct(
      picture.fileName,
      [...picture.rows].flatMap((row) => itemAt.get(row) ?? []),
    ),
  );
}

import { pageLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/records';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { sanitizeError, UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { blankDish, type TypedDish } from './dish';
import { MENU_CSV_HEADERS, type MenuCsvRow } from './menuCsv';
import { openDish, pageMenu } from './readMenu';
import { saveDish } from './saveDish';
import { setMenuItemBranchAvailability } from './soldOut';

export interface MenuCsvImportSummary {
  created: number;
  updated: number;
  /** Both together. */
  total: number;
  attempted: number;
  issues: string[];
}

type Known = Pick<CatalogItem, 'productId' | 'name' | 'sku' | 'barcode' | 'itemKind'>;

async function allOf<R>(page: (after: string | null) => Promise<{ records: R[]; next: string | null }>) {
  const records: R[] = [];
  for (let after: string | null = null; ; ) {
    const found: { records: R[]; next: string | null } = await page(after);
    records.push(...found.records);
    if (found.next === null) return records;
    after = found.next;
  }
}

const isSame = (a: string | undefined, b: string | undefined) =>
  Boolean(a?.trim()) && a?.trim().toLowerCase() === b?.trim().toLowerCase();

/** By its codes; by its name, a dish goes before an ingredient that is called the same. */
const findKnown = (known: readonly Known[], { sku, barcode, menuName }: MenuCsvRow): Known | undefined =>
  known.find((item) => isSame(item.sku, sku) || isSame(item.barcode, barcode)) ??
  known.find((item) => item.itemKind === 'menu_item' && isSame(item.name, menuName)) ??
  known.find((item) => isSame(item.name, menuName));

/** What the line says, over what there is: how its stock is deducted is no matter of the file. */
const typedOf = (row: MenuCsvRow, before: TypedDish): TypedDish => ({
  ...before,
  name: row.menuName,
  price: row.sellingPrice === undefined ? before.price : String(row.sellingPrice),
  category: row.category ?? before.category,
  station: row.preparationStation ?? before.station,
  sizeName: row.size === undefined ? before.sizeName : row.size || 'Regular',
  sku: row.sku ?? before.sku,
  barcode: row.barcode ?? before.barcode,
});

/** Each line is a dish, saved whole or not at all; a line that fails holds up no other. */
export async function importMenuCsv(
  scope: BranchScope,
  rows: readonly MenuCsvRow[],
): Promise<MenuCsvImportSummary> {
  const known: Known[] = await allOf((after) =>
    pageLocalProducts({ ...scope, isWhole: true }, { after, limit: 500 }),
  );
  const issues: string[] = [];
  let created = 0;
  let updated = 0;
  for (const row of rows) {
    try {
      const match = findKnown(known, row);
      const opened = match && (await openDish(scope, match.productId));
      if (!opened && row.sellingPrice === undefined) throw new UserActionError('A new dish needs a price.');
      const before = opened?.typed ?? { ...blankDish, category: 'Menu', station: 'kitchen' };
      const product = await saveDish(scope, opened, typedOf(row, before));
      const isAvailable = product.availability !== 'out_of_stock';
      if (row.available !== undefined && row.available !== isAvailable) {
        await setMenuItemBranchAvailability(scope, product.id, row.available);
      }
      const { name, sku, barcode, itemKind } = product;
      const item = { productId: product.id, name, sku, barcode, itemKind };
      if (match) known.splice(known.indexOf(match), 1, item);
      else known.push(item);
      if (opened) updated += 1;
      else created += 1;
    } catch (error) {
      const place = fillText('Row {row} ({name}):', { row: row.rowNumber, name: row.menuName });
      issues.push(joinSentences([place, sanitizeError(error)]));
    }
  }
  return { created, updated, total: created + updated, attempted: rows.length, issues };
}

/** The whole menu, as it can be imported again. */
export async function menuCsvRows(scope: BranchScope): Promise<Array<Array<string | number>>> {
  const dishes = await allOf((after) => pageMenu(scope, { after, limit: 200 }));
  return dishes.map((dish) => {
    const cells: Record<(typeof MENU_CSV_HEADERS)[number], string | number> = {
      menu_name: dish.name,
      category: dish.categoryName,
      selling_price: dish.sellingPrice,
      preparation_station: dish.station,
      size: dish.size ?? '',
      available: dish.availability === 'out_of_stock' ? 'no' : 'yes',
      sku: dish.sku ?? '',
      barcode: dish.barcode ?? '',
    };
    return MENU_CSV_HEADERS.map((column) => cells[column]);
  });
}

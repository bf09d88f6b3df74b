import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { menuItems } from '@/apps/korvel/offline/editions/editionRecords';
import type { StockItem } from '@/apps/korvel/offline/inventory/stockLedger';
import {
  declareTable,
  readRows,
  type Together,
  writeTogether,
} from '@/apps/korvel/offline/store/businessFile';
import { inSlices, placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isStoredBefore } from '@/apps/korvel/offline/store/tableLayouts';
import { nextChanges, recipeInForce } from './recipeInForce';
import { recipes } from './recipeRecords';
import { readStocked } from './stockedItems';
import { itemOf, usesOfDish } from './uses';

// The table `dish_uses` says how much each dish takes of which item, so that a menu of 300 dishes knows how
// many of each can be made as soon as any stock changes. Triggers note in `dishes_due` which dishes have to
// be worked out anew, whoever changed what they are made of: a form here, or another device.

/** Raised when the rows are worked out in another way than before. */
const LAYOUT = '2';

const due = (products: string) => `INSERT INTO dishes_due ${products} ON CONFLICT DO NOTHING;`;
const ofDish = (row: string, column: string) => due(`VALUES (${row}.business_id, ${row}.${column})`);
const madeWith = (row: string, column: string) =>
  due(
    `SELECT business_id, product FROM dish_uses WHERE business_id = ${row}.business_id AND part = ${row}.${column}`,
  );
/** Measures may hold for all goods: after a change of one, every recipe is looked at. */
const madeWithUnit = (row: string) =>
  due(`SELECT DISTINCT business_id, product FROM recipes WHERE business_id = ${row}.business_id`);

const sources = {
  recipes: (row: string) => ofDish(row, 'product'),
  menu_items: (row: string) => ofDish(row, 'id'),
  unit_conversions: madeWithUnit,
  products: (row: string) => madeWith(row, 'id'),
  // One of an ingredient, or of a dish.
  variants: (row: string) =>
    madeWith(row, 'product_id') +
    due(
      `SELECT DISTINCT business_id, product FROM recipes WHERE business_id = ${row}.business_id AND product = ${row}.product_id`,
    ),
};

declareTable({
  name: 'dish_uses',
  async prepare(sql) {
    if (await isStoredBefore(sql, 'dish_uses', LAYOUT)) return;
    for (const table of ['dish_uses', 'dishes_due']) await sql.run(`DROP TABLE IF EXISTS ${table}`);
    // A dish uses an item from `starts` until `ends`.
    await sql.run(`CREATE TABLE dish_uses (
      business_id TEXT NOT NULL, product TEXT NOT NULL, dish TEXT NOT NULL, starts TEXT NOT NULL, ends TEXT NOT NULL,
      part TEXT NOT NULL, item TEXT NOT NULL, quantity REAL NOT NULL,
      PRIMARY KEY (business_id, dish, starts, item)) WITHOUT ROWID`);
    await sql.run('CREATE INDEX dish_uses_by_part ON dish_uses (business_id, part, product)');
    await sql.run('CREATE INDEX dish_uses_by_product ON dish_uses (business_id, product)');
    await sql.run(
      'CREATE TABLE dishes_due (business_id TEXT NOT NULL, product TEXT NOT NULL, PRIMARY KEY (business_id, product)) WITHOUT ROWID',
    );
    for (const [table, work] of Object.entries(sources)) {
      for (const [event, row] of [
        ['INSERT', 'NEW'],
        ['UPDATE OF value', 'NEW'],
        ['DELETE', 'OLD'],
      ] as const) {
        const name = `dish_uses_after_${table}_${event.split(' ')[0]?.toLowerCase()}`;
        await sql.run(`DROP TRIGGER IF EXISTS ${name}`);
        await sql.run(`CREATE TRIGGER ${name} AFTER ${event} ON ${table} BEGIN ${work(row)} END`);
      }
    }
    await sql.run(due('SELECT DISTINCT business_id, product FROM recipes WHERE true'));
    await sql.run("INSERT OR REPLACE INTO layouts VALUES ('dish_uses', ?)", [LAYOUT]);
  },
});

type Row = [
  product: string,
  dish: string,
  starts: string,
  ends: string,
  part: string,
  item: string,
  quantity: number,
];
const ALWAYS = { starts: '', ends: '~' };
const keyOf = ({ productId, variantId }: StockItem) => variantId || productId;

async function usesNow(scope: BranchScope, products: readonly string[], together: Together): Promise<Row[]> {
  const ofProducts = { where: `product IN (${placeholders(products.length)})`, params: products };
  const versions = await recipes.find({ businessId: scope.businessId }, ofProducts, together);
  const menu = await menuItems.getMany(scope, products, together);
  const ahead = new Set(
    menu.flatMap(({ id, preparationMode }) => (preparationMode === 'batch_prepared' ? id : [])),
  );
  const parts = versions.flatMap(({ components }) => components.map(itemOf));
  const stock = await readStocked(scope, parts, together);
  const now = new Date().toISOString();
  const made = [...new Set(versions.map(({ menuProductId }) => menuProductId))];
  const others = await variants.find(
    { businessId: scope.businessId },
    { where: `product_id IN (${placeholders(made.length)})`, params: made },
    together,
  );
  const sizes = new Map(
    [
      ...versions.map(({ menuProductId: productId, menuVariantId: variantId }) => ({ productId, variantId })),
      ...others.map(({ productId, id: variantId }) => ({ productId, variantId })),
    ].map((size) => [keyOf(size), size]),
  );
  return [...sizes].flatMap(([dish, { productId, variantId }]): Row[] => {
    // A dish that is made ahead takes a serving of itself.
    if (ahead.has(productId)) return [[productId, dish, ALWAYS.starts, ALWAYS.ends, productId, dish, 1]];
    const ofDish = versions.filter(({ menuProductId }) => menuProductId === productId);
    const versionsFor = (size: string) => ofDish.filter(({ menuVariantId = '' }) => menuVariantId === size);
    const ofSize = versionsFor(variantId ?? '');
    const own = ofSize.length > 0 ? ofSize : versionsFor('');
    const times = [now, ...nextChanges(own, now)];
    return times.flatMap((from, index) => {
      const { components = [], yieldQuantity = 1 } = recipeInForce(own, from) ?? {};
      const starts = index === 0 ? ALWAYS.starts : from;
      const ends = times[index + 1] ?? ALWAYS.ends;
      // An ingredient that can't be counted yet has a row with the quantity 0: when its product or unit comes
      // with a pull, the dish is worked out anew.
      const unclear = components.map((part) => ({ ...itemOf(part), quantity: 0 }));
      const uses = [...unclear, ...usesOfDish({ components, yieldQuantity }, [], stock)];
      const rows = uses.map((use): [string, Row] => [
        keyOf(use),
        [productId, dish, starts, ends, use.productId, keyOf(use), use.quantity],
      ]);
      return [...new Map(rows).values()];
    });
  });
}

async function workOutDue(scope: BranchScope): Promise<void> {
  const { businessId } = scope;
  const findDue = (together?: Together) =>
    readRows<{ product: string }>(
      'SELECT product FROM dishes_due WHERE business_id = ?',
      [businessId],
      together,
    );
  if ((await findDue()).length === 0) return;
  await writeTogether(async (together) => {
    const products = (await findDue(together)).map(({ product }) => product);
    for (const slice of inSlices(products, 400)) {
      const these = `business_id = ? AND product IN (${placeholders(slice.length)})`;
      await together.sql.run(`DELETE FROM dish_uses WHERE ${these}`, [businessId, ...slice]);
      await together.sql.run(`DELETE FROM dishes_due WHERE ${these}`, [businessId, ...slice]);
      for (const rows of inSlices(await usesNow(scope, slice, together), 100)) {
        await together.sql.run(
          `INSERT INTO dish_uses VALUES ${rows.map(() => `(?, ${placeholders(7)})`).join()}`,
          rows.flatMap((row) => [businessId, ...row]),
        );
      }
    }
  });
}

export interface Servings {
  /** Undefined: no ingredient was ever counted, and none sets a limit. */
  left?: number;
  /** The product that runs out first. */
  first: string;
}

/**
 * How many of each dish can be made, or are ready, by the dish's id in the catalogue. A dish without a recipe
 * has no entry. SQLite counts them: to read what 300 dishes are made of would take ten times as long.
 */
export async function servingsOf(
  scope: BranchScope,
  dishes: readonly string[],
): Promise<ReadonlyMap<string, Servings>> {
  await workOutDue(scope);
  const { businessId, branchId } = scope;
  const now = new Date().toISOString();
  const found = new Map<string, Servings>();
  for (const slice of inSlices(dishes, 400)) {
    // SQLite answers `part` of the row that has the minimum.
    const rows = await readRows<{ dish: string; fewest: number | null; part: string }>(
      `SELECT dish, part, min(CASE WHEN uses.quantity > 0 AND (level.entered_at IS NOT NULL OR uses.item = dish)
         THEN CAST(round(max(0, coalesce(level.quantity, 0)) / uses.quantity, 6) AS INTEGER) END) AS fewest
       FROM dish_uses uses LEFT JOIN stock_levels level
         ON level.business_id = uses.business_id AND level.branch_id = ? AND level.item = uses.item
       WHERE uses.business_id = ? AND dish IN (${placeholders(slice.length)}) AND starts <= ? AND ends > ?
       GROUP BY dish`,
      [branchId, businessId, ...slice, now, now],
    );
    for (const { dish, fewest, part } of rows) found.set(dish, { left: fewest ?? undefined, first: part });
  }
  return found;
}

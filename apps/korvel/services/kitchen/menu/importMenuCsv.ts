import { variants } from '@/apps/korvel/offline/catalog/catalogKinds';
import { pageLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { factForm } from '@/apps/korvel/offline/catalog/nameForm';
import type { CatalogItem, CatalogVariant } from '@/apps/korvel/offline/catalog/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { followPriceChanges } from '@/apps/korvel/services/catalog/followPriceChange';
import { skuMaker, updateProduct, updateVariant } from '@/apps/korvel/services/catalog/goodsWrites';
import {
  type FileChange,
  type FileImport,
  type FileIssue,
  type FileValue,
  saveInSteps,
  USUAL_CHOICES,
} from '@/apps/korvel/services/imports/fileImport';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { searchForm } from '@/platform/values/searchForm';
import { blankDish, type TypedDish, type TypedSize } from './dish';
import { MENU_CSV_HEADERS, type MenuCsvRow, type ReadMenu } from './menuCsv';
import { openDish, pageMenu } from './readMenu';
import { type OpenedDish, storeDish } from './saveDish';

type Known = Pick<CatalogItem, 'productId' | 'name' | 'sku' | 'barcode' | 'itemKind' | 'sellingPrice'>;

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

const codesOf = ({ sku, barcode }: MenuCsvRow): string[] =>
  Object.entries({ sku, barcode }).flatMap(([kind, code]) =>
    code?.trim() ? `${kind} ${code.trim().toLowerCase()}` : [],
  );

/**
 * Finds what a line means, first by its codes. By its name, a dish goes before goods that are sold as they
 * are. What nobody can buy is an ingredient, and stays one.
 */
const findKnown = (known: readonly Known[], { sku, barcode, menuName }: MenuCsvRow): Known | undefined =>
  known.find((item) => isSame(item.sku, sku) || isSame(item.barcode, barcode)) ??
  known.find((item) => item.itemKind === 'menu_item' && isSame(item.name, menuName)) ??
  known.find((item) => item.sellingPrice > 0 && isSame(item.name, menuName));

/** All lines of one dish: each is the dish itself, or one of its sizes. */
interface PlannedDish {
  opened?: OpenedDish;
  /** The sizes that it has, as they are stored. */
  stored: readonly CatalogVariant[];
  dish: TypedDish;
  lines: Array<{ row: MenuCsvRow; size?: TypedSize; change: FileChange }>;
}

const newDish: TypedDish = { ...blankDish, category: 'Menu', station: 'kitchen' };
const isSameSize = (one: string, other: string) => factForm(one) === factForm(other);

const valuesOf = (
  label: string,
  from: string | undefined,
  to: string | undefined,
  isNew: boolean,
): FileValue[] =>
  to === undefined || to === '' || (!isNew && to === from)
    ? []
    : [{ label, ...(!isNew && { from: from ?? '' }), to }];

/** "Sold out" by a file is seen before it is so. */
const availableValues = (
  { available }: MenuCsvRow,
  goods: Partial<Pick<CatalogVariant, 'availability'>> | undefined,
): FileValue[] =>
  available === undefined || (!goods && available)
    ? []
    : valuesOf(
        'Available',
        goods?.availability === 'out_of_stock' ? 'no' : 'yes',
        available ? 'yes' : 'no',
        !goods,
      );

/**
 * Puts what the line says of the dish over what there is: how its stock is deducted is no matter of the file.
 */
function planDish(plan: PlannedDish, row: MenuCsvRow): PlannedDish {
  const { dish: before, opened, lines } = plan;
  const isNew = !opened && lines.length === 0;
  const price = row.sellingPrice === undefined ? before.price : String(row.sellingPrice);
  const dish = {
    ...before,
    name: row.menuName,
    price,
    category: row.category ?? before.category,
    station: row.preparationStation ?? before.station,
    sizeName: row.size ?? before.sizeName,
    sku: row.sku ?? before.sku,
    barcode: row.barcode ?? before.barcode,
  };
  const values = [
    ...valuesOf('Name', before.name, dish.name, isNew).filter(() => !isNew),
    ...valuesOf('Price', before.price, price, isNew),
    ...valuesOf('Size', before.sizeName, row.size, isNew),
    ...valuesOf('Category', before.category, dish.category, isNew),
    ...valuesOf('Station', before.station, dish.station, isNew),
    ...valuesOf('SKU', before.sku, row.sku, isNew),
    ...valuesOf('Barcode', before.barcode, row.barcode, isNew),
    ...availableValues(row, opened?.product),
  ];
  const outcome = isNew ? 'new' : values.length > 0 ? 'changed' : 'same';
  return { ...plan, dish, lines: [...lines, { row, change: { name: row.menuName, outcome, values } }] };
}

function planSize(plan: PlannedDish, row: MenuCsvRow): PlannedDish {
  const { dish } = plan;
  const { size: name = '', sellingPrice } = row;
  const known = dish.sizes.find((size) => isSameSize(size.name, name));
  const price = sellingPrice === undefined ? (known?.price ?? '') : String(sellingPrice);
  const size: TypedSize = known ? { ...known, price } : { id: newUuid(), name, price };
  const sizes = known ? dish.sizes.map((one) => (one === known ? size : one)) : [...dish.sizes, size];
  const stored = plan.stored.find(({ id }) => id === known?.id);
  const values = [
    ...valuesOf('Price', known?.price, price, !known),
    ...valuesOf('SKU', stored?.sku, row.sku, !known),
    ...valuesOf('Barcode', stored?.barcode, row.barcode, !known),
    ...availableValues(row, known && (stored ?? {})),
  ];
  const outcome = !known ? 'new' : values.length > 0 ? 'changed' : 'same';
  const change: FileChange = { name: `${dish.name} ${name}`, outcome, values };
  return { ...plan, dish: { ...dish, sizes }, lines: [...plan.lines, { row, size, change }] };
}

/** A size that the dish doesn't have is another one of it. Nothing but its first line says how a dish itself is called. */
function isOfDish({ dish, opened, lines }: PlannedDish, { size }: MenuCsvRow, isOnlyOne: boolean): boolean {
  if (!size || isSameSize(size, dish.sizeName)) return true;
  if (dish.sizes.some(({ name }) => isSameSize(name, size))) return false;
  // "Regular" is what every dish is called of which nobody has said a size.
  const isUnnamed = dish.sizes.length === 0 && dish.sizeName === blankDish.sizeName;
  return lines.length === 0 && (!opened || (isUnnamed && isOnlyOne));
}

/** The lines by dish, with what each would change. */
async function planMenu(scope: BranchScope, rows: readonly MenuCsvRow[]) {
  const known: Known[] = await allOf((after) =>
    pageLocalProducts({ ...scope, isWhole: true }, { after, limit: 500 }),
  );
  const counts = new Map<string, number>();
  const nameOf = ({ menuName }: MenuCsvRow) => searchForm(menuName);
  for (const row of rows) counts.set(nameOf(row), (counts.get(nameOf(row)) ?? 0) + 1);
  const plans = new Map<string, PlannedDish>();
  /** The dish, and which of its sizes, that an earlier line gave a code to. */
  const coded = new Map<string, { key: string; size?: string }>();
  const issues: FileIssue[] = [];
  for (const given of rows) {
    const codes = codesOf(given);
    const before = codes.map((name) => coded.get(name)).find(Boolean);
    // A code that comes again means the same goods: the later line changes what the earlier one has said.
    const row = before?.size ? { ...given, size: before.size } : given;
    const match = findKnown(known, row);
    // Without sizes, two codes are two dishes.
    const code = row.size ? '' : (row.sku ?? row.barcode ?? '');
    const key = before?.key ?? match?.productId ?? `${nameOf(row)} ${code.toLowerCase()}`;
    let plan = plans.get(key);
    if (!plan) {
      const opened = match && (await openDish(scope, match.productId));
      const sizes = opened?.typed.sizes.map(({ id }) => id) ?? [];
      const stored = await variants.getMany(scope, sizes);
      plan = { opened, stored, dish: opened?.typed ?? newDish, lines: [] };
    }
    const isDish = before ? !before.size : isOfDish(plan, row, counts.get(nameOf(row)) === 1);
    const next = isDish ? planDish(plan, row) : planSize(plan, row);
    const change = next.lines.at(-1)?.change;
    if (change?.outcome === 'new' && row.sellingPrice === undefined) {
      issues.push({ sheet: row.sheet, name: change.name, message: 'A new dish needs a price.' });
      continue;
    }
    plans.set(key, next);
    for (const name of codes) coded.set(name, { key, size: isDish ? undefined : row.size });
  }
  return { plans: [...plans.values()], issues };
}

/** Codes and "sold out" are no part of what the form says of a size. */
async function storePlan(
  scope: BranchScope,
  userId: string,
  { opened, dish, lines }: PlannedDish,
  together: Together,
): Promise<void> {
  const product = await storeDish(scope, userId, opened, dish, together);
  for (const { row, size } of lines) {
    const { available, sku, barcode } = row;
    const availability = available ? ('available' as const) : ('out_of_stock' as const);
    const told = { ...(available !== undefined && { availability }), updatedBy: userId };
    if (size && (available !== undefined || sku || barcode)) {
      const codes = { ...(sku && { sku }), ...(barcode && { barcode }) };
      await updateVariant(scope, size.id, { ...told, ...codes }, together);
    } else if (!size && available !== undefined && product.availability !== availability) {
      await updateProduct(scope, product.id, told, together);
    }
  }
}

const DISHES_OF_A_STEP = 100;

/** A menu, beside that of the branch. Each dish is saved whole or not at all; one that fails holds up no other. */
export async function menuImport(
  { businessId, branchId }: BranchScope,
  name: string,
  { rows, issues, notTaken }: ReadMenu,
): Promise<FileImport> {
  const scope = { businessId, branchId };
  const planned = await planMenu(scope, rows);
  const left = [...issues, ...planned.issues];
  const changes = planned.plans.flatMap(({ lines }) => lines.map(({ change }) => change));
  const place = { done: 0 };
  const result = { added: 0, updated: 0, issues: [...left] };
  return {
    name,
    total: changes.length,
    choices: USUAL_CHOICES,
    review: async () => ({
      changes,
      issues: left,
      notes: notTaken.length > 0 ? [fillText('Not taken: {names}', { names: notTaken.join(', ') })] : [],
      questions: [],
    }),
    async save(_, saving) {
      const isKnown = ({ opened }: PlannedDish) => opened !== undefined;
      if (planned.plans.some(isKnown)) await requireRight('products.edit');
      const right = planned.plans.every(isKnown) ? 'products.edit' : 'products.create';
      const { userId } = await requireRight(right);
      const store = async (plans: PlannedDish[]): Promise<void> => {
        try {
          await writeTogether(async (together) => {
            const makeSku = skuMaker(scope, together);
            for (const { dish, ...plan } of plans) {
              const sku =
                dish.sku || (plan.opened ? '' : await makeSku({ name: dish.name, unit: 'serving' }));
              await storePlan(scope, userId, { ...plan, dish: { ...dish, sku } }, together);
            }
          });
        } catch (error) {
          const [{ dish, lines } = { dish: newDish, lines: [] }, ...others] = plans;
          // A dish that can't be stored holds up no other: each is tried by itself.
          if (others.length > 0) {
            for (const plan of plans) await store([plan]);
            return;
          }
          result.issues.push({ name: dish.name, sheet: lines[0]?.row.sheet, message: sanitizeError(error) });
          return;
        }
        const outcomes = plans.flatMap(({ lines }) => lines.map(({ change }) => change.outcome));
        const added = outcomes.filter((outcome) => outcome === 'new').length;
        result.added += added;
        result.updated += outcomes.length - added;
      };
      const linesOf = (plans: readonly PlannedDish[]) =>
        plans.reduce((sum, { lines }) => sum + lines.length, 0);
      const inLines = {
        isStopped: saving?.isStopped,
        onProgress: (done: number) => saving?.onProgress?.(linesOf(planned.plans.slice(0, done))),
      };
      const { isStopped } = await saveInSteps(planned.plans, store, inLines, place, DISHES_OF_A_STEP);
      followPriceChanges(scope, rows);
      return { ...result, isStopped };
    },
  };
}

/** The whole menu, each size on a line of its own, as it can be imported again. */
export async function menuCsvRows(scope: BranchScope): Promise<Array<Array<string | number>>> {
  const dishes = await allOf((after) => pageMenu(scope, { after, limit: 200 }));
  const sizes = await variants.find(scope, { where: "status = 'active'", order: 'name_form, id' });
  return dishes.flatMap((dish) => {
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
    const own = sizes
      .filter(({ productId }) => productId === dish.productId)
      .map((size) => ({
        ...cells,
        selling_price: size.sellingPrice,
        size: size.name,
        available: size.availability === 'out_of_stock' ? 'no' : 'yes',
        sku: size.sku ?? '',
        barcode: size.barcode ?? '',
      }));
    return [cells, ...own].map((line) => MENU_CSV_HEADERS.map((column) => line[column]));
  });
}

/*
 * Grows a branch to a given number of quotations by copying those it has, together with their
 * papers, and then grows its goods to four times that number. copiesOf rewrites ids, number and
 * date in the text of a record, and the same rewriting is applied to an order and its paper so
 * that they still refer to each other. Everything is written in batches, and stock is recorded
 * only after the new goods are stored.
 */
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { documents } from '@/apps/korvel/offline/printing/paperRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BusinessRecord, Item } from '@/apps/korvel/offline/store/businessRecord';
import type { RecordTable } from '@/apps/korvel/offline/store/recordTable';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const GOODS_OF_A_QUOTATION = 4;
const BATCH = 500;
const HOUR_MS = 3_600_000;

/**
 * Runs one batch after another: 1200 records make 500, 500 and 200. An empty list does no work.
 */
const inBatches = async <T>(all: readonly T[], work: (some: readonly T[]) => Promise<unknown>) => {
  for (let from = 0; from < all.length; from += BATCH) await work(all.slice(from, from + BATCH));
};

/** Stores records as if the cloud had them already. */
const store = <R extends BusinessRecord>(table: RecordTable<R>, records: readonly R[]) =>
  inBatches(records, (some) =>
    writeTogether((together) =>
      table.sync.write(
        some.map((record) => ({ record, base: null })),
        together,
      ),
    ),
  );

/**
 * Flattens all lists of an order into one, so that the ids of its items can be replaced too.
 * Orders without issues or answers count as having empty lists.
 */
const itemsOf = ({ lines, sends, payments, changes, issues = [], answers = [] }: Order): readonly Item[] =>
  [lines, sends, payments, changes, issues, answers].flat();

/** Makes copies of a quotation's records, as another quotation would have them that says the same. */
function copiesOf(order: Order, place: number) {
  const ids = [order.id, ...itemsOf(order).map(({ id }) => id)];
  const number = order.issues?.[0]?.number ?? '';
  // Each copy is one hour older than the one before it, which spreads them back over time.
  const createdAt = new Date(Date.parse(order.createdAt) - place * HOUR_MS).toISOString();
  // Swaps the last six characters for the place, so the length stays the same and place 12 ends in
  // 000012.
  const copied = (id: string) => `${id.slice(0, -6)}${String(place).padStart(6, '0')}`;
  return <R>(record: R): R => {
    const text = ids.reduce((all, id) => all.replaceAll(id, copied(id)), JSON.stringify(record));
    // The check matters: replaceAll with an empty text would insert the new number between all
    // characters.
    const named = number ? text.replaceAll(number, `Q-${String(place).padStart(6, '0')}`) : text;
    // The quotes around the date limit this to values that are the date alone; a longer timestamp
    // that begins with it isn't touched.
    const dated = named.replaceAll(
      `"${philippineBusinessDate(order.createdAt)}"`,
      `"${philippineBusinessDate(createdAt)}"`,
    );
    return { ...JSON.parse(dated), createdAt };
  };
}

/** A supplier's tablet as it is after years: so many quotations with their papers, and four times as many goods. */
export async function quoteForYears(branch: BranchScope, quotations: number): Promise<void> {
  const models = await orders.find(branch, { where: "list = 'papers' AND order_status <> 'draft'" });
  const papers = await documents.find(branch, { where: "type = 'quotation'" });
  // Without a model there is nothing to copy, and a branch that has enough is left alone, so a
  // second run adds none.
  if (models.length === 0 || models.length >= quotations) return;
  // Takes the models in turn. With 6 models and 1000 wanted, 994 copies are made and place 6 uses
  // the first model again.
  const copies = Array.from({ length: quotations - models.length }, (_, place) => {
    const model = models[place % models.length] as Order;
    const copy = copiesOf(model, place);
    const paper = papers.find(({ sourceId }) => sourceId === model.id);
    return { order: copy(model), papers: paper ? [copy(paper)] : [] };
  });
  await store(
    orders,
    copies.map(({ order }) => order),
  );
  await store(
    documents,
    copies.flatMap((copy) => copy.papers),
  );
  const goods = await products.find(branch);
  // With 1000 quotations and 40 goods this makes 3960 more. If there are enough goods the length
  // is negative, which Array.from treats as zero.
  const more = Array.from({ length: quotations * GOODS_OF_A_QUOTATION - goods.length }, (_, place) => {
    const model = goods[place % goods.length] as (typeof goods)[number];
    const number = String(place).padStart(6, '0');
    const id = `${model.id.slice(0, -6)}${number}`;
    // The barcode is cleared so that copies don't share their model's.
    return { ...model, id, name: `${model.name} ${number}`, sku: `AGV-${number}`, barcode: undefined };
  });
  await store(products, more);
  await inBatches(more, (some) =>
    recordStock(
      some.map(({ id: productId }) => ({
        ...branch,
        productId,
        type: 'initial_stock',
        quantityDelta: 48,
        sourceId: 'seed',
      })),
    ),
  );
}

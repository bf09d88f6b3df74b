import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { plainPrice, roundPrice } from '@/platform/values/money';

/** A line as it is typed. */
export interface LineDraft {
  item: InventoryRow;
  quantity: string;
  price: string;
  /** Empty: what expires first is sent first. */
  batchId: string;
  /** The date for goods that lie there without one. */
  expiry: string;
}

export const draftOf = (item: InventoryRow): LineDraft => ({
  item,
  quantity: '1',
  price: plainPrice(item.sellingPrice),
  batchId: '',
  expiry: '',
});

/** Somebody has typed another price for these goods. */
export const isRepriced = ({ item, price }: LineDraft): boolean =>
  roundPrice(readOptionalNumber(price) ?? item.sellingPrice) !== roundPrice(item.sellingPrice);

/** Reads a number; NaN where nothing sensible stands. */
export const numberOf = (text: string): number => readOptionalNumber(text) ?? Number.NaN;

/** Answers how much can be sent of a line: what is left of its batch, else of the goods. */
export const maximumOf = ({ item, batchId }: LineDraft): number =>
  item.batches.find(({ id }) => id === batchId)?.quantity ?? item.currentStock;

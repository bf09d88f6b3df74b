import { writeQuantity } from '@/apps/korvel/services/pos/cart/typedQuantity';

/** What a sale was about, as its line in a list says it: "2 × Itlog, Kape". */
export const goodsText = (items: ReadonlyArray<{ name: string; qty: number }>): string =>
  items.map(({ name, qty }) => (qty === 1 ? name : `${writeQuantity(qty)} × ${name}`)).join(', ');

/** Of a number what tells it from its neighbours: "0060" of "TX-20261224-A1B2C3-0060", "2142" of "ORD-002142-1226". */
export function shortNumber(number: string): string {
  const [, order] = /^(?:ORD|ADV|AO)-0*(\d+)-\d{4}$/i.exec(number) ?? [];
  return order ?? number.slice(number.lastIndexOf('-') + 1);
}

import { calledNumber } from '@/apps/korvel/offline/orders/orderNumbers';
import { writeQuantity } from '@/apps/korvel/services/pos/cart/typedQuantity';
import { gather } from '@/platform/values/gather';

/** What a sale was about, as its line in a list says it: "2 × Itlog, Kape". */
export const goodsText = (items: ReadonlyArray<{ name: string; qty: number }>): string =>
  gather(
    items,
    ({ name }) => name,
    ({ name, qty }, more) => ({ name, qty: qty + more.qty }),
  )
    .map(({ name, qty }) => (qty === 1 ? name : `${writeQuantity(qty)} × ${name}`))
    .join(', ');

/** Of a number what tells it from its neighbours: "0060" of "TX-20261224-A1B2C3-0060", "2142" of "ORD-002142-1226". */
export const shortNumber = (number: string): string =>
  calledNumber(number) ?? number.slice(number.lastIndexOf('-') + 1);

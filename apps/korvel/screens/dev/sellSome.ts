/*
 * Builds sixty made-up sales from the goods it is given and saves them in one call to the sales
 * ledger. Everything but the times, which count back from now, follows from a sale's index, so
 * remainders of that index pick its goods, quantities, payment method, customer and status. A sale
 * is put together from the inside out: lines first, then their total, then the record that repeats
 * this total as payment and subtotal.
 */
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';

const HOUR_MS = 3_600_000;
/**
 * Half of the entries are undefined, so that sales without a customer turn up too.
 */
const CUSTOMERS = ['Aling Peña', 'Mang Ramon Villanueva', undefined, undefined];
/**
 * Repeats weigh the choice: cash has three places of six, the other methods one each.
 */
const METHODS: readonly PaymentMethodKey[] = ['cash', 'cash', 'gcash', 'cash', 'maya', 'check'];

/** Two weeks of sales, so that lists and sums can be looked at. */
export async function sellSome(
  scope: BranchScope & { userId: string },
  vertical: BusinessVerticalId,
  goods: readonly CatalogItem[],
): Promise<void> {
  // Index 0 is the newest sale. Each next one lies 5.3 hours further back, so index 59 is 312.7
  // hours old, about thirteen days.
  const sales = Array.from({ length: 60 }, (_, index): SaleTransaction => {
    const createdAt = new Date(Date.now() - index * 5.3 * HOUR_MS).toISOString();
    // Counts against the index, so that later sales have higher numbers: index 59 ends in 0001 and
    // index 0 in 0060. The date in it is the UTC day, as it is cut from the ISO string.
    const number = `${createdAt.slice(0, 10).replaceAll('-', '')}-LOOK01-${String(60 - index).padStart(4, '0')}`;
    // Takes one to three goods in a row. Index 8 starts at 1 and takes three, with quantities 1, 2
    // and 3. A short list of goods gives fewer lines, or none and a total of 0. Quantity is worked
    // out twice, for qty and lineTotal, and both must stay the same. The cost is 78% of the price,
    // rounded to two decimals.
    const items = goods.slice(index % 7, (index % 7) + 1 + (index % 3)).map((item, line) => ({
      id: `line-${line}`,
      catalogItemId: item.id,
      productId: item.productId,
      variantId: item.variantId,
      name: item.name,
      price: item.sellingPrice,
      qty: 1 + ((index + line) % 4),
      unitCost: Math.round(item.sellingPrice * 78) / 100,
      lineTotal: item.sellingPrice * (1 + ((index + line) % 4)),
    }));
    const total = items.reduce((sum, { lineTotal }) => sum + lineTotal, 0);
    const method = METHODS[index % METHODS.length] ?? 'cash';
    // Checks come at index 5, 11, 17 and so on, and have a named customer even where the rotation
    // would give none.
    const customerName = method === 'check' ? CUSTOMERS[1] : CUSTOMERS[index % CUSTOMERS.length];
    // Spreading a false condition adds no key, so cash has no reference number and only checks
    // have check details. Indexes 4, 21, 38 and 55 are voided, with a reason. The ids hold no
    // time, so a second run makes the same sixty ids.
    return {
      ...scope,
      id: `look-sale-${index}`,
      transactionNumber: `TX-${number}`,
      receiptNumber: `RCP-${number}`,
      businessVertical: vertical,
      deviceId: 'look',
      items,
      payments: [
        {
          method,
          amount: total,
          intentId: `look-${index}`,
          status: 'confirmed',
          idempotencyKey: `look-${index}`,
          ...(method !== 'cash' && { referenceNumber: String(400_100 + index) }),
          ...(method === 'check' && {
            check: { bank: 'BDO', date: createdAt.slice(0, 10), status: 'pending' },
          }),
        },
      ],
      subtotal: total,
      discountTotal: 0,
      serviceChargeTotal: 0,
      taxTotal: 0,
      total,
      status: index % 17 === 4 ? 'voided' : 'completed',
      ...(index % 17 === 4 && { voidReason: 'Wrong item' }),
      syncStatus: 'pending',
      createdAt,
      updatedAt: createdAt,
      customerName,
      customerId: customerName,
      idempotencyKey: `settle:look-${index}`,
    };
  });
  await salesLedger.save(sales);
}

import type { SalePlace, TransactionDraft } from '@/apps/korvel/offline/pos/types';
import { settledKeysAmong } from '@/apps/korvel/offline/sales/salesLedger';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { changeOrder } from '@/apps/korvel/services/orders/changeOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { detailsOfSale } from '@/apps/korvel/services/pos/cart/posLocalState';
import { withMonth } from '@/apps/korvel/services/pos/posOrderNumbers';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { namedUuid } from '@/platform/values/namedUuid';

/**
 * The places where earlier versions kept the parked sales of the device, the newest first. They did not say
 * whose they were.
 */
const KEYS = ['korvel.pos.heldSales.v2', 'korvel.pos.localState', 'korvel.pos.activeState.v2'] as const;

type Parked = Omit<TransactionDraft, 'status'> & { status: string; voidReason?: string };

async function listedIn(key: string): Promise<Parked[]> {
  const value: unknown = JSON.parse((await keyValueStore.getItem(key)) ?? 'null');
  const list = Array.isArray(value) ? value : (value as { heldSales?: unknown } | null)?.heldSales;
  return Array.isArray(list) ? list : [];
}

/**
 * Makes bills of sales that were parked at this device alone: they belong to the business that is open, and
 * every till of its branch sees them.
 */
export const takeOverParkedSales = (place: SalePlace): Promise<void> =>
  keyValueStore.withLock(KEYS[0], async () => {
    if ((await keyValueStore.multiGet(KEYS)).every(([, value]) => value === null)) return;
    const lists = await Promise.all(KEYS.map(listedIn));
    const parked = lists.find((list) => list.length > 0) ?? [];
    const settled = await settledKeysAmong(
      parked.map(({ settlementIdempotencyKey }) => settlementIdempotencyKey),
    );
    const { businessId, branchId, businessVertical: vertical } = place;
    await writeTogether(async (together) => {
      for (const sale of parked) {
        // Paid for, and the app ended before it could be taken off the list.
        if (settled.has(sale.settlementIdempotencyKey) || sale.items.length === 0) continue;
        const id = namedUuid('parked sale', sale.id);
        const order = await verticalPosService.createOrder(
          {
            id,
            businessId,
            branchId,
            vertical,
            orderNumber: withMonth(sale.orderNumber ?? '', sale.createdAt),
            cart: sale.items.map((line) => ({
              ...line,
              catalogItemId: line.catalogItemId || line.productId,
            })),
            additionalCharges: sale.additionalCharges,
            details: { ...detailsOfSale(sale), settlementKey: sale.settlementIdempotencyKey },
          },
          together,
        );
        if (sale.status !== 'voided') continue;
        const of = order.lines.map(({ id: line }) => line);
        const changes = [{ of, set: { cancelled: true as const }, reason: sale.voidReason }];
        await changeOrder({ businessId, branchId, orderId: id }, () => ({ changes }), together);
      }
    });
    await keyValueStore.write({ remove: KEYS });
  });

/*
 * Creates suppliers and purchase orders that stop at different stages: draft, received, cancelled,
 * sent and partly received. Stock losses are recorded and suppliers saved first, since each order
 * needs a supplier's id. Two local helpers build the lines and the drafts, and the later calls
 * move a draft on by its id. A branch with any purchase order is skipped.
 */
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { purchaseOrderService as purchases } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { businessDateIn } from '@/platform/values/businessDate';

const SUPPLIERS = [
  {
    name: 'Dagupan Trading',
    phone: '0917 555 0101',
    email: 'orders@dagupan.example',
    address: 'Dagupan City',
  },
  { name: 'Luzon Beverages', phone: '0917 555 0102', email: '', address: '' },
  { name: 'Norte Household', phone: '', email: '', address: 'Laoag' },
];

/** Orders to suppliers at every step of their way. */
export async function orderSome(branch: BranchScope, goods: readonly CatalogItem[]): Promise<void> {
  if ((await purchaseOrders.count(branch)) > 0) return;
  // The orders use positions 0 to 5 of the direct goods and the losses below use 8 to 10, so the
  // two sets don't overlap.
  const items = goods.filter(({ inventoryPolicy }) => inventoryPolicy === 'direct').slice(0, 6);
  // Two that ran out and one that soon does.
  await recordStock(
    goods
      .filter(({ inventoryPolicy }) => inventoryPolicy === 'direct')
      .slice(8, 11)
      .map(({ productId, variantId }, index) => ({
        ...branch,
        productId,
        variantId,
        type: 'damaged' as const,
        sourceId: 'wet',
        quantityDelta: index === 2 ? -45 : -48,
      })),
  );
  // Promise.all keeps the order of SUPPLIERS, whichever save ends first, so the three names depend
  // on that order.
  const [trading, drinks, household] = await Promise.all(
    SUPPLIERS.map((supplier) =>
      plainRecordService.save(suppliers, branch, { ...supplier, status: 'active' }),
    ),
  );
  // The largest order takes four items, so fewer than four end the work here.
  if (!trading || !drinks || !household || items.length < 4) return;
  // Quantities fall by three per line: 10, 7, 4, 1. A fifth line would come to -2, so a range may
  // span four at most. The default cost applies when the argument is left out; an explicit null
  // stays null.
  const lines = (from: number, to: number, unitCost: number | null = 240) =>
    items.slice(from, to).map(({ productId, variantId, name }, index) => ({
      productId,
      variantId,
      productName: name,
      orderedQty: 10 - 3 * index,
      unit: 'box',
      unitCost,
      purchasePackQuantity: 12,
    }));
  const order = (supplierId: string, ordered: ReturnType<typeof lines>, notes?: string) =>
    purchases.createDraft({ supplierId, items: ordered, notes, expectedDate: businessDateIn(3) });

  // Stays a draft, with one line that has no cost yet.
  await order(household.id, lines(3, 4, null));
  const received = await order(trading.id, lines(0, 2));
  await purchases.markSent(received.id);
  await purchases.receive(received.id);
  // Cancelled while still a draft; it is never marked as sent.
  const called = await order(drinks.id, lines(1, 3));
  await purchases.cancelDraft(called.id);
  const sent = await order(drinks.id, lines(2, 4));
  await purchases.markSent(sent.id);
  const partial = await order(trading.id, lines(0, 4), 'Call before delivering. Back door after 5 PM.');
  await purchases.markSent(partial.id);
  // Receiving and allocating go by line id, which is known only from the created order.
  const [first, second] = partial.items;
  if (!first || !second) return;
  const promise = { purchaseOrderId: partial.id, itemId: first.id, labelColor: '#FACC15' };
  await purchases.allocateCustomer({ ...promise, customerName: 'Rosa Dela Cruz', quantity: 2 });
  // The first line gets 6 of 10 and the second all 7, while the other two get nothing. Two of the
  // first were promised to a customer just before.
  await purchases.receivePartial({
    purchaseOrderId: partial.id,
    lines: [
      { itemId: first.id, quantity: 6 },
      { itemId: second.id, quantity: second.orderedQty },
    ],
  });
}

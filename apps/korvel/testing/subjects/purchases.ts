import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Subject } from '@/apps/korvel/testing/schedule';
import type { TestCloud } from '@/cloud/testing/testCloud';

const load = () => ({
  ...(require('@/apps/korvel/offline/cash/cashLedger') as typeof import('@/apps/korvel/offline/cash/cashLedger')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/offline/purchasing/purchaseOrderRecords') as typeof import('@/apps/korvel/offline/purchasing/purchaseOrderRecords')),
  ...(require('@/apps/korvel/offline/purchasing/purchaseOrderState') as typeof import('@/apps/korvel/offline/purchasing/purchaseOrderState')),
  ...(require('@/apps/korvel/offline/purchasing/spendingRecords') as typeof import('@/apps/korvel/offline/purchasing/spendingRecords')),
  ...(require('@/apps/korvel/offline/purchasing/supplierRecords') as typeof import('@/apps/korvel/offline/purchasing/supplierRecords')),
  ...(require('@/apps/korvel/services/purchasing/purchaseOrderService') as typeof import('@/apps/korvel/services/purchasing/purchaseOrderService')),
  ...(require('@/apps/korvel/services/purchasing/expenseService') as typeof import('@/apps/korvel/services/purchasing/expenseService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/support/userFacingErrors') as typeof import('@/apps/korvel/services/support/userFacingErrors')),
});
type Own = ReturnType<typeof load>;

const SUPPLIER = '3d1f7a52-0c4e-4b7a-9e11-5a6b7c8d9e01';
const NAILS = '3d1f7a52-0c4e-4b7a-9e11-5a6b7c8d9e02';
const ROOFING = '3d1f7a52-0c4e-4b7a-9e11-5a6b7c8d9e03';
const goods = [
  { productId: NAILS, productName: 'Nails', unit: 'box', purchasePackQuantity: 12 },
  { productId: ROOFING, productName: 'Roofing', unit: 'pcs' },
];

/**
 * The orders of a hardware store, which several people receive, take back, promise, hand over and pay for at once: what is in
 * stock is what the orders say is here, and each order was booked and paid once.
 */
export function purchases(session: KorvelSession & BranchScope, cloud: TestCloud): Subject<Own> {
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const oneOf = <T>(list: readonly T[], random: () => number) => list[Math.floor(random() * list.length)];
  const orders = async (own: Own) =>
    (await own.purchaseOrders.find(branch, { order: 'created_at, id' })).map(own.readPurchaseOrder);

  async function work({ purchaseOrderService: service, ...own }: Own, random: () => number) {
    const known = await orders({ purchaseOrderService: service, ...own });
    const order = oneOf(known, random);
    const chance = random();
    if (!order || chance < 0.12) {
      const items = goods.map((each) => ({
        ...each,
        orderedQty: Math.ceil(random() * 10),
        unitCost: Math.ceil(random() * 100) * 12,
      }));
      await service.createDraft({ supplierId: SUPPLIER, items });
      return;
    }
    const purchaseOrderId = order.id;
    const item = oneOf(order.items, random);
    const allocation = oneOf(item?.customerAllocations ?? [], random);
    if (!item) return;
    const ref = { purchaseOrderId, itemId: item.id, allocationId: allocation?.id ?? '' };
    const left = own.remainingPurchaseQuantity(item);
    if (chance < 0.2) await service.receive(purchaseOrderId);
    else if (chance < 0.4) {
      const lines = [{ itemId: item.id, quantity: Math.min(left, Math.ceil(random() * 4)) }];
      await service.receivePartial({ purchaseOrderId, lines });
    } else if (chance < 0.52) {
      await service.allocateCustomer({ ...ref, customerName: 'Ben', quantity: Math.ceil(random() * 3) });
    } else if (chance < 0.6) {
      await service.receiveCustomerAllocation({ ...ref, quantity: allocation?.quantity ?? 0 });
    } else if (chance < 0.68) await service.undoCustomerAllocationReceipt(ref);
    else if (chance < 0.74) await service.releaseCustomerAllocation({ ...ref, quantity: 1 });
    else if (chance < 0.78) await service.undoCustomerAllocationDelivery(ref);
    else if (chance < 0.84) {
      await service.updateDraftItems(purchaseOrderId, [
        { ...item, existingItemId: item.id, orderedQty: item.orderedQty + 1 } as never,
      ]);
    } else if (chance < 0.87 && order.items.every(({ receivedQty = 0 }) => receivedQty === 0)) {
      // Others may be taking its goods in just now.
      await service.cancelDraft(purchaseOrderId);
      await service.deletePurchaseOrder(purchaseOrderId);
    } else if (chance < 0.89 && order.expenseId) {
      await own.expenseService.deleteExpense(branch, order.expenseId);
    } else if (chance < 0.94) await service.addAsExpense({ purchaseOrderId });
    else await service.markPaid({ purchaseOrderId, paymentMethod: random() < 0.5 ? 'cash' : 'gcash' });
  }

  const stockText = (name: string, quantity: number, cost: number | undefined) =>
    `${quantity} of ${name} at ${cost?.toFixed(4)}`;

  return {
    load,
    async open(own) {
      await own.enterWorkplace(session);
      const supplier = { id: SUPPLIER, ...branch, name: 'Dagupan Trading', status: 'active' as const };
      const createdAt = '2026-12-01T00:00:00.000Z';
      if (!(await own.suppliers.get(branch, SUPPLIER))) {
        await own.suppliers.save([{ ...supplier, createdAt, updatedAt: '' }]);
      }
    },
    async act(own, random) {
      await work(own, random).catch((error: unknown) => {
        // Somebody who comes too late is told so.
        if (!(error instanceof own.UserActionError)) throw error;
      });
    },
    async read(own) {
      const levels = await own.summedLevels(branch, goods);
      const paid = await own.drawerDeductions.find(branch);
      const booked = await own.expenses.find(branch);
      const all = await orders(own);
      return [
        ...goods.map(({ productName }, index) =>
          stockText(productName, levels[index]?.quantity ?? 0, levels[index]?.cost?.unit),
        ),
        `paid for ${paid.map(({ sourceId }) => sourceId).sort()}`,
        `booked ${booked.map(({ description }) => description).sort()}`,
        ...all.map(({ id, status, items }) =>
          JSON.stringify([
            id,
            status,
            items.map((item) => [item.receivedQty, item.customerAllocations?.map((one) => one.status)]),
          ]),
        ),
      ];
    },
    /** Adds up by what the orders say, and by nothing that the stock or the drawers do. */
    async expected(own) {
      const all = await orders(own);
      const here = (productId: string, each: number) =>
        all
          .flatMap(({ items }) => items)
          .filter((item) => item.productId === productId)
          .reduce((sum, { receivedQty = 0 }) => sum + receivedQty * each, 0);
      const [first = '', second = '', ...others] = await this.read(own);
      const withStock = (text: string, quantity: number) => text.replace(/^\S+/, String(quantity));
      return [
        withStock(first, here(NAILS, 12)),
        withStock(second, here(ROOFING, 1)),
        `paid for ${(await own.purchaseOrders.find(branch))
          .flatMap((order) => own.paymentsFor(order).map(() => order.id))
          .sort()}`,
        `booked ${all
          .filter(({ expenseId }) => expenseId)
          .map(({ poNumber, supplierName }) => `${poNumber} — ${supplierName}`)
          .sort()}`,
        ...others.slice(2),
      ];
    },
    async inCloud() {
      const rows = await cloud.sql<{ product_id: string; stock: string; unit: string | null }>(
        `select product_id, current_stock as stock, cost ->> 'unit' as unit from korvel_inventory where branch_id = '${branchId}'`,
      );
      return rows.map(({ product_id: id, stock, unit }) =>
        stockText(
          goods.find(({ productId }) => productId === id)?.productName ?? '',
          Number(stock),
          unit === null ? undefined : Number(unit),
        ),
      );
    },
  };
}

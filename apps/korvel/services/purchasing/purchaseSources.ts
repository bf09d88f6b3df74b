import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import {
  advanceOrderToPurchaseOrderSource,
  linesOfSources,
  type PurchaseOrderDraftLine,
  type PurchaseOrderSource,
  transactionToPurchaseOrderSource,
} from './draftLines';

async function findSource(scope: BranchScope, entry: string): Promise<PurchaseOrderSource | undefined> {
  const [kind, id = ''] = entry.split(':');
  if (kind === 'advance') {
    const order = await advanceOrderService.get(scope, id);
    return order && advanceOrderToPurchaseOrderSource(order);
  }
  const sale = await salesLedger.get(scope, id);
  return sale && transactionToPurchaseOrderSource(sale);
}

/** Finds what customers wait for, to begin an order for them: "advance:<order>,transaction:<sale>". */
export async function findPurchaseSources(
  scope: BranchScope,
  entries: string,
): Promise<{ lines: PurchaseOrderDraftLine[]; reference: string }> {
  const found = await Promise.all(entries.split(',').map((entry) => findSource(scope, entry.trim())));
  const sources = found.flatMap((source) => source ?? []);
  const ids = sources.flatMap(({ lines }) => lines.map(({ itemId }) => itemId));
  const rows = await inventoryRepository.getMany(scope, ids);
  return {
    lines: linesOfSources(sources, new Map(rows.map((row) => [row.id, row]))),
    reference: sources.map(({ orderNumber }) => orderNumber).join(', '),
  };
}

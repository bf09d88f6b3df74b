import { inUnitsOfNow } from '@/apps/korvel/offline/inventory/recipes/unitsSince';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import { statusOf } from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import { movementsBetween } from '@/apps/korvel/offline/inventory/transfers/transferStock';
import type {
  InventoryTransfer,
  InventoryTransferEvent,
} from '@/apps/korvel/offline/inventory/transfers/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { actorOf } from '@/apps/korvel/services/audit/auditLog';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { actsFor } from './actsFor';
import { reachStockOf } from './openBranchStock';

/** Four sacks that come back must not lie there as four kilos. */
export const unlikeUnits = (from: string, to: string) =>
  new UserActionError(
    fillText(
      'The app cannot convert {from} to {to}. Enter the purchase pack of the product, then try again.',
      { from, to },
    ),
  );

export type TransferNote = Pick<InventoryTransferEvent, 'type' | 'comment' | 'authorName' | 'branchId'>;

/** Stores a transfer with what it does to the stock, and what happened. */
export async function saveTransfer(
  before: InventoryTransfer | undefined,
  changed: InventoryTransfer,
  note: TransferNote,
  session: KorvelSession,
  together: Together,
): Promise<InventoryTransfer> {
  const event: InventoryTransferEvent = {
    ...note,
    id: newUuid(),
    status: statusOf(changed),
    at: new Date().toISOString(),
    by: session.userId,
  };
  const after = { ...changed, history: [...changed.history, event] };
  const movements = movementsBetween(before, after, event.id, session.userId);
  // The other branch's stock is told by the cloud.
  for (const branchId of [after.sourceBranchId, after.targetBranchId]) {
    if (!branchId || !actsFor(session, branchId)) continue;
    const own = movements.filter((movement) => movement.branchId === branchId);
    const branch = { businessId: after.businessId, branchId };
    await recordStock(await inUnitsOfNow(branch, own, together, unlikeUnits), together);
  }
  const [saved = after] = await inventoryTransfers.save([after], together);
  return saved;
}

export async function noteInTrail(
  transfer: InventoryTransfer,
  action: string,
  session: KorvelSession,
  together: Together,
): Promise<void> {
  const { id, businessId, sourceBranchId, sourceBranchName, targetBranchName } = transfer;
  const event = {
    eventType: 'inventory.transfer',
    module: 'Inventory',
    action,
    summary: action,
    about: `${sourceBranchName} → ${targetBranchName}`,
    businessId,
    branchId: session.branchId,
    entityType: 'inventory_transfer',
    entityId: id,
    relatedRoute: '/korvel/inventory-transfer',
    relatedIds: { sourceBranchId, targetBranchId: transfer.targetBranchId },
    actor: actorOf(session),
    source: 'local_offline' as const,
    after: { status: statusOf(transfer), items: transfer.items.length },
  };
  await mutationAuditService.record(event, together);
}

interface Change {
  transfer: InventoryTransfer;
  note: TransferNote;
}

/**
 * One step of a transfer: what it is tested against, changes and moves is read and stored as one, so that of two steps at
 * the same time the second meets what the first has left. `stockOf`: whose stock it moves, read first where that is another branch.
 */
export async function changeTransfer(
  id: string,
  action: string,
  change: (
    transfer: InventoryTransfer,
    session: KorvelSession,
    together: Together,
  ) => Promise<Change> | Change,
  { stockOf }: { stockOf?: 'source' | 'target' | 'both' } = {},
): Promise<InventoryTransfer> {
  const session = await requireRight('inventory.manage');
  const found = stockOf && (await inventoryTransfers.get(session, id));
  if (found) {
    const { sourceBranchId, targetBranchId } = found;
    await reachStockOf(session, [
      stockOf === 'target' ? undefined : sourceBranchId,
      stockOf === 'source' ? undefined : targetBranchId,
    ]);
  }
  return writeTogether(async (together) => {
    const before = await inventoryTransfers.get(session, id, together);
    if (!before) throw new UserActionError('Transfer was not found.');
    // The owner may show transfers to other branches. The cloud would never take what those change.
    if (!actsFor(session, before.sourceBranchId) && !actsFor(session, before.targetBranchId)) {
      throw new UserActionError('Only the two branches of a transfer can change it.');
    }
    const { transfer, note } = await change(before, session, together);
    const saved = await saveTransfer(before, transfer, note, session, together);
    if (action) await noteInTrail(saved, action, session, together);
    return saved;
  });
}

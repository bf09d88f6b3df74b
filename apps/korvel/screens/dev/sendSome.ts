/*
 * Makes stock transfers between two branches and leaves them at different steps: one received with
 * a shortage and a comment, others only created, and one order request. It works from the given
 * branch first, then enters the other branch to act for it, and ends by entering the workplace of
 * the session it was given. The order matters, because the return transfer draws on goods looked
 * up in the other branch after the first delivery.
 */
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/types';
import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { createTransfer } from '@/apps/korvel/services/inventory/transfers/createTransfer';
import { receiveTransfer } from '@/apps/korvel/services/inventory/transfers/receivingSteps';
import { commentTransfer } from '@/apps/korvel/services/inventory/transfers/transferNotes';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';

/** Goods between two branches at every step of their way. For an owner, who acts for both. */
export async function sendSome(
  { businessId, branchId }: BranchScope,
  otherId: string,
  goods: readonly CatalogItem[],
  session: KorvelSession,
): Promise<void> {
  // A second time there is nothing left to send.
  if ((await inventoryTransfers.count({ businessId })) > 0) return;
  // Four goods with the direct policy are needed. With fewer, nothing is written at all, as this
  // check stands before the first transfer.
  const items = goods.filter(({ inventoryPolicy }) => inventoryPolicy === 'direct').slice(0, 4);
  const [first, second, third, fourth] = items;
  if (!first || !second || !third || !fourth) return;
  // The same two branches in both directions, ready to be spread into a transfer.
  const [there, back] = [
    { sourceBranchId: branchId, targetBranchId: otherId },
    { sourceBranchId: otherId, targetBranchId: branchId },
  ];
  const line = (item: CatalogItem, quantity: number) => ({ item, quantity });
  const received = await createTransfer({
    kind: 'transfer',
    ...there,
    lines: [line(first, 20), line(second, 12)],
  });
  // Counts 18 on the first line, where 20 were sent, which gives the shortage of two that the
  // comment below tells of. Without a first line, undefined is passed instead of counts.
  const [wrong] = received.items;
  await receiveTransfer(received.id, wrong && { [wrong.id]: 18 });
  await commentTransfer(received.id, {
    message: 'Kulang ng dalawa ang dumating.',
    authorName: 'Mang Ben',
  });
  await createTransfer({
    kind: 'transfer',
    ...there,
    lines: [line(third, 6)],
    notes: 'With the morning delivery',
  });
  // The other branch sends some of what it received.
  await enterWorkplace({ ...session, branchId: otherId });
  // Looks the goods up again under the other branch, so that the line carries an item found there
  // and not one of this branch. If there is none, the way back is left out.
  const [theirs] = await searchLocalProducts({ businessId, branchId: otherId });
  if (theirs) await createTransfer({ kind: 'transfer', ...back, lines: [line(theirs, 5)] });
  // Asked for while still in the other branch, which is the target here: the goods would come from
  // the first branch.
  await createTransfer({
    kind: 'order_request',
    ...there,
    lines: [line(fourth, 10), line(third, 200)],
    notes: 'For the fiesta',
  });
  // Must stay last, so that the session ends up back in the branch it started from.
  await enterWorkplace(session);
}

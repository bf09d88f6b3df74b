import type { InventoryTransfer, InventoryTransferItem, ReturnedGoods, TransferStatus } from './types';

type Known = Pick<
  InventoryTransfer,
  | 'items'
  | 'received'
  | 'confirmed'
  | 'resolution'
  | 'receivedAt'
  | 'cancelledAt'
  | 'dispatchedAt'
  | 'processingAt'
>;

/** How much arrived of a line; undefined before anybody has counted it. */
export const receivedQuantity = ({ received }: Known, { id }: InventoryTransferItem): number | undefined =>
  received?.[id]?.quantity;

/** How much came back of a line that had arrived; undefined where nothing was called back. */
export const returnedOf = (
  { resolution, returned, received }: Pick<InventoryTransfer, 'resolution' | 'returned' | 'received'>,
  { id }: InventoryTransferItem,
): ReturnedGoods | undefined =>
  resolution === 'recall' || resolution === 'pull_out' ? (returned?.[id] ?? received?.[id]) : undefined;

const statusOfReceived = (transfer: Known): TransferStatus => {
  const { resolution, confirmed, items } = transfer;
  if (resolution && resolution !== 'match') return `resolved_${resolution}`;
  const differing = items.filter((line) => receivedQuantity(transfer, line) !== line.sentQuantity);
  if (differing.length === 0) return 'received_match';
  // The sender has agreed to one count, not to any later one.
  const isAgreed = differing.every((line) => confirmed?.[line.id] === receivedQuantity(transfer, line));
  if (!isAgreed) return 'correction';
  return resolution === 'match' ? 'received_match' : 'revised';
};

/**
 * The state of a transfer. What the receiving branch holds in its hands counts for more than what the sender
 * believes of it: goods that were received and cancelled have been received.
 */
export function statusOf(transfer: Known): TransferStatus {
  if (transfer.receivedAt) return statusOfReceived(transfer);
  if (transfer.cancelledAt) return 'cancelled';
  if (transfer.dispatchedAt) return 'transfer_sent';
  return transfer.processingAt ? 'processing_order' : 'request_sent';
}

export const isPending = (status: TransferStatus): boolean =>
  status === 'request_sent' || status === 'processing_order';

export const isReceived = (status: TransferStatus): boolean =>
  status === 'received_match' || status === 'correction' || status === 'revised';

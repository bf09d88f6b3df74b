import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/records';
import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { changeTransfer } from './changeTransfer';
import { createTransfer } from './createTransfer';
import {
  confirmReceiverCorrection,
  correctReceivedQuantities,
  countOfGoodsLeft,
  markExternalDelivered,
  receiveTransfer,
  resolveTransfer,
  unitsToEnter,
} from './receivingSteps';
import {
  addItemsToRequest,
  cancelInTransit,
  dispatchRequest,
  editInTransit,
  markProcessingOrder,
  stockOfRequest,
} from './sendingSteps';

export interface TransferComment {
  message: string;
  authorName?: string;
}

const addComment = (id: string, { message, authorName }: TransferComment) =>
  changeTransfer(id, '', (transfer, { branchId }) => {
    const comment = message.trim();
    if (!comment) throw new UserActionError('Enter a comment before posting.');
    return { transfer, note: { type: 'comment', comment, authorName: authorName?.trim(), branchId } };
  });

export type TransferParticipants = Partial<
  Pick<InventoryTransfer, 'requestedByName' | 'approvedByName' | 'receivedByName'>
>;

/** An empty name takes somebody away. */
const updateParticipants = (id: string, names: TransferParticipants) =>
  changeTransfer(id, '', (transfer) => {
    const trimmed = Object.entries(names).map(([field, name]) => [field, name?.trim() || undefined]);
    return {
      transfer: { ...transfer, ...Object.fromEntries(trimmed) },
      note: { type: 'comment', comment: 'Transfer participants updated' },
    };
  });

/** Goods between two branches. Each operation works without a network and answers the transfer as it is then. */
export const inventoryTransferService = {
  get: (businessId: string, id: string) => inventoryTransfers.get({ businessId }, id),
  create: createTransfer,
  stockOfRequest,
  dispatchRequest,
  addItemsToRequest,
  markProcessingOrder,
  cancelInTransit,
  editInTransit,
  markExternalDelivered,
  unitsToEnter,
  receive: receiveTransfer,
  correctReceivedQuantities,
  confirmReceiverCorrection,
  countOfGoodsLeft,
  resolve: resolveTransfer,
  addComment,
  updateParticipants,
};

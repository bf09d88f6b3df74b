import type { InventoryTransfer } from '@/apps/korvel/offline/inventory/transfers/types';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { changeTransfer } from './changeTransfer';

export interface TransferComment {
  message: string;
  authorName?: string;
}

export const commentTransfer = (id: string, { message, authorName }: TransferComment) =>
  changeTransfer(id, '', (transfer, { branchId }) => {
    const comment = message.trim();
    if (!comment) throw new UserActionError('Enter a comment before posting.');
    return { transfer, note: { type: 'comment', comment, authorName: authorName?.trim(), branchId } };
  });

export type TransferParticipants = Partial<
  Pick<InventoryTransfer, 'requestedByName' | 'approvedByName' | 'receivedByName'>
>;

/** An empty name takes somebody away. */
export const nameTransferParticipants = (id: string, names: TransferParticipants) =>
  changeTransfer(id, '', (transfer) => {
    const trimmed = Object.entries(names).map(([field, name]) => [field, name?.trim() || undefined]);
    return {
      transfer: { ...transfer, ...Object.fromEntries(trimmed) },
      note: { type: 'comment', comment: 'Transfer participants updated' },
    };
  });

import { statusOf } from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import type {
  InventoryTransfer,
  InventoryTransferItem,
  TransferStatus,
} from '@/apps/korvel/offline/inventory/transfers/types';
import { wholeTimeText } from '@/platform/values/timeTexts';

interface StatusMeta {
  label: string;
  color: string;
  tint: string;
}

const look = (label: string, color: string, tint: string): StatusMeta => ({ label, color, tint });

const metas: Readonly<Record<TransferStatus, StatusMeta>> = {
  request_sent: look('Request', '#C51F45', '#FFF0F3'),
  processing_order: look('Processing Request', '#C2415D', '#FFF1F4'),
  transfer_sent: look('In Transit', '#7C3AED', '#F5F3FF'),
  received_match: look('Completed', '#15803D', '#ECFDF3'),
  correction: look('Correction', '#B45309', '#FFF8E6'),
  revised: look('Revised', '#7C3AED', '#F5F3FF'),
  resolved_resend: look('Resend', '#B45309', '#FFF8E6'),
  resolved_recall: look('Recalled', '#9F1239', '#FFF1F2'),
  resolved_pull_out: look('Pulled Out', '#9F1239', '#FFF1F2'),
  cancelled: look('Cancelled', '#475569', '#F1F5F9'),
};

const ofRequests: Partial<typeof metas> = {
  transfer_sent: look('Request in transit', '#B4235A', '#FFF0F6'),
  received_match: look('Request completed', '#15803D', '#ECFDF3'),
  correction: look('Request correction', '#C2410C', '#FFF4E8'),
};

export function transferStatusMeta(transfer: InventoryTransfer): StatusMeta {
  const status = statusOf(transfer);
  if (!transfer.targetBranchId && status === 'received_match') {
    return look('Delivered · non-sync', '#15803D', '#ECFDF3');
  }
  return (transfer.kind === 'order_request' && ofRequests[status]) || metas[status];
}

export const transferTypes = ['Send', 'Receive', 'Request', 'Recall', 'External'] as const;
export type TransferType = (typeof transferTypes)[number];

/** Answers what a transfer is to a branch. */
export function transferType(transfer: InventoryTransfer, branchId: string): TransferType {
  if (transfer.kind === 'order_request') return 'Request';
  if (transfer.kind === 'recall' || transfer.resolution === 'recall') return 'Recall';
  if (!transfer.targetBranchId) return 'External';
  return transfer.targetBranchId === branchId ? 'Receive' : 'Send';
}

export const transferTime = (at: string | undefined): string => (at ? wholeTimeText(at) : '');

/** "2.5", "10": as people write quantities. */
export const quantityText = (quantity: number | undefined): string =>
  quantity === undefined ? '—' : String(Math.round(quantity * 1000) / 1000);

/** Says how much was asked for, with its unit where that is not the line's. */
export const requestedText = ({ requestedQuantity, requestedUnit }: InventoryTransferItem): string =>
  [quantityText(requestedQuantity), requestedUnit].filter(Boolean).join(' ');

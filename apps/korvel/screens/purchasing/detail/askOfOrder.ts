import { confirm } from '@/platform/device/dialogs';

/** Asks before an order is changed. "Cancel" would be the order's own word. */
export const askOfOrder = (title: string, message: string, confirmLabel: string, destructive = false) =>
  confirm({ title, message, confirmLabel, cancelLabel: 'Keep current', destructive });

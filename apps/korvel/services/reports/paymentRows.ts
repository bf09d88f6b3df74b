/** How sales are paid, in the order of every report. What has no row of its own is in the last one. */
export const PAYMENT_ROWS = [
  { key: 'cash', label: 'Cash' },
  { key: 'check', label: 'Check' },
  { key: 'gcash', label: 'GCash' },
  { key: 'maya', label: 'Maya' },
  { key: 'card', label: 'Card' },
  { key: 'qrph', label: 'QRPH' },
  { key: 'bank_transfer', label: 'Bank Transfer' },
  { key: 'store_credit', label: 'Store Credit' },
  { key: 'gift_card', label: 'Gift Card' },
  { key: 'utang', label: 'Utang' },
  { key: 'others', label: 'Other' },
] as const;

export type PaymentRowKey = (typeof PAYMENT_ROWS)[number]['key'];

export const PAYMENT_METHOD_KEYS: readonly PaymentRowKey[] = PAYMENT_ROWS.map(({ key }) => key);

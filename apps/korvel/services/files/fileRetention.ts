export const receiptProofRetentionDays = 7;

export function getReceiptProofExpiry(capturedAt: string | Date = new Date()): string {
  const date = new Date(capturedAt);
  date.setDate(date.getDate() + receiptProofRetentionDays);
  return date.toISOString();
}

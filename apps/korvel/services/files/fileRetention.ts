export const receiptProofRetentionDays = 7;
const inactiveCustomerDays = 365;

function daysAfter(start: string | Date, days: number): string {
  const date = new Date(start);
  date.setDate(date.getDate() + days);
  return date.toISOString();
}

export const getReceiptProofExpiry = (capturedAt: string | Date = new Date()): string =>
  daysAfter(capturedAt, receiptProofRetentionDays);

export const getCustomerInactivePhotoCleanupDate = (since: string | Date): string =>
  daysAfter(since, inactiveCustomerDays);

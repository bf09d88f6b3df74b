import type { SaleTransaction } from './types';

export const WRONG_PAYMENT = 'Wrong payment';

/**
 * For these reasons a sale is voided, and what was sold is still wanted: it is owed as before, and charged anew. The customer's money stays
 * where it is.
 */
export const CHARGED_AGAIN: readonly string[] = [WRONG_PAYMENT, 'Forgotten discount'];

/** An order keeps its reward. Without one, the points come back with the sale: whoever were charged again would have both. */
export const isChargedAgain = (
  { items, additionalCharges = [], rewardClaim, operationalOrderId }: SaleTransaction,
  reason = '',
): boolean =>
  CHARGED_AGAIN.includes(reason) &&
  !rewardClaim &&
  (operationalOrderId !== undefined || ![...items, ...additionalCharges].some(({ claimCode }) => claimCode));

import type { SaleTransaction } from './types';

export const WRONG_PAYMENT = 'Wrong payment';

/**
 * For these reasons a sale is voided, and what was sold is still wanted: it is owed as before, and charged anew. The customer's money stays
 * where it is.
 */
export const CHARGED_AGAIN: readonly string[] = [WRONG_PAYMENT, 'Forgotten discount'];

/** The points of a reward come back with its sale: whoever were charged again would have both. */
export const isChargedAgain = (
  { items, additionalCharges = [], rewardClaim }: SaleTransaction,
  reason = '',
): boolean =>
  CHARGED_AGAIN.includes(reason) &&
  ![...items, ...additionalCharges, rewardClaim].some((each) => each?.claimCode);

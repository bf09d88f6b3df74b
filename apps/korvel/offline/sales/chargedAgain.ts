import type { SaleTransaction } from './types';

/** The money had come in another way than was entered: what stands as cash was never in the drawer. */
export const WRONG_PAYMENT = 'Wrong payment';

/** For these reasons a sale is voided, and what was sold is still wanted: it is owed as before, and charged anew. */
export const CHARGED_AGAIN: readonly string[] = [WRONG_PAYMENT, 'Forgotten discount'];

/** The points of a reward come back with its sale: whoever were charged again would have both. */
export const isChargedAgain = (
  { items, additionalCharges = [], rewardClaim }: SaleTransaction,
  reason = '',
): boolean =>
  CHARGED_AGAIN.includes(reason) &&
  ![...items, ...additionalCharges, rewardClaim].some((each) => each?.claimCode);

/** Cash that was entered wrongly lies where it was taken, wherever it is entered anew. */
export const shiftWithCashOf = ({ shiftId, voidReason }: SaleTransaction): string | undefined =>
  voidReason === WRONG_PAYMENT ? shiftId : undefined;

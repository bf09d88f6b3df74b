import { roundMoney } from '@/platform/values/money';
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

/** The cash that customers gave for what is charged again: of a senior's, with the discount by now, there is change to give. */
export function cashGivenFor(voided: readonly SaleTransaction[], reason: string): number | undefined {
  const payments = voided.flatMap((sale) => sale.payments);
  const isTheirs = reason !== WRONG_PAYMENT && payments.every(({ method }) => method === 'cash');
  return isTheirs ? roundMoney(payments.reduce((sum, { amount }) => sum + amount, 0)) : undefined;
}

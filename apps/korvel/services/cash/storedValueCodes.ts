import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate } from '@/platform/businessDate';
import { newUuid } from '@/platform/newUuid';
import { randomLetters } from '@/platform/randomLetters';

/** A gift card or store credit that a customer pays with. */
export interface StoredValueCode {
  id: string;
  code: string;
  name: string;
  /** Pesos. */
  amount: number;
  type: 'store_credit' | 'gift_card';
  oneTimeClaim: boolean;
  /** How many receipts it may pay. */
  maxReceipts: number;
  redeemedReceipts: number;
  /** "YYYY-MM-DD"; absent: never. */
  expiresAt?: string;
  status: 'active' | 'redeemed' | 'disabled';
  createdAt: string;
  redeemedAt?: string;
}

export interface CodeDetails
  extends Pick<StoredValueCode, 'type' | 'name' | 'amount' | 'oneTimeClaim' | 'maxReceipts' | 'expiresAt'> {
  prefix: string;
}

export const defaultPrefix = (type: StoredValueCode['type']) => (type === 'gift_card' ? 'GIFT' : 'CREDIT');

export function makeCode(details: CodeDetails, known: readonly StoredValueCode[]): StoredValueCode {
  const { prefix, maxReceipts, ...given } = details;
  const start =
    prefix
      .toUpperCase()
      .replace(/[^A-Z0-9]/g, '')
      .slice(0, 10) || defaultPrefix(given.type);
  let code: string;
  do code = `${start}-${randomLetters(6).toUpperCase()}`;
  while (known.some((other) => other.code === code));
  return {
    ...given,
    id: newUuid(),
    code,
    maxReceipts: given.oneTimeClaim ? 1 : Math.max(1, Math.floor(maxReceipts) || 1),
    redeemedReceipts: 0,
    status: 'active',
    createdAt: new Date().toISOString(),
  };
}

/** Counts one more use; fails with what to tell the customer when the code pays nothing any more. */
export function redeemCode(codes: readonly StoredValueCode[], typed: string): StoredValueCode[] {
  const wanted = typed.trim().toUpperCase();
  const found = codes.find(({ code }) => code.toUpperCase() === wanted);
  if (!found) throw new UserActionError('There is no such code.');
  if (found.status === 'disabled') throw new UserActionError('This code is disabled.');
  if (found.redeemedReceipts >= found.maxReceipts) throw new UserActionError('This code is used up.');
  if (found.expiresAt && found.expiresAt < philippineBusinessDate()) {
    throw new UserActionError('This code has expired.');
  }
  const redeemedReceipts = found.redeemedReceipts + 1;
  const used: StoredValueCode = {
    ...found,
    redeemedReceipts,
    redeemedAt: new Date().toISOString(),
    status: redeemedReceipts >= found.maxReceipts ? 'redeemed' : 'active',
  };
  return codes.map((code) => (code === found ? used : code));
}

import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { isOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { type OwnerProof, ownerProofWithoutPin } from '@/apps/korvel/services/settings/ownerOverride';
import { isOwnerPinRequired } from '@/apps/korvel/services/settings/ownerPinPolicy';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';

/**
 * The deeds that take something back: a paid sale as a whole, an order or a dish that nobody has paid, or a
 * part of what was paid.
 */
export type VoidDeed = 'sale' | 'order' | 'refund';

declare const given: unique symbol;

/** Says by whom a void or a refund was allowed. Only this file gives one. */
export interface Approval {
  readonly by: string;
  readonly [given]: true;
}

export type VoidPermission =
  | { answer: 'allowed'; approval: Approval }
  | {
      answer: 'asks';
      for: 'pin' | 'password';
      /** Undefined where it was wrong. Rejects with a sentence where nobody can say. */
      approve(typed: string): Promise<Approval | undefined>;
    }
  | { answer: 'refused'; why: string };

const approvedBy = (by: string) => ({ by }) as Approval;

export const ONLY_THE_OWNER =
  'Only the owner can void now. For staff, the owner sets a PIN under Roles → Cashier View.';

interface Situation {
  /** The owner has not switched it off for this device. */
  isReserved: boolean;
  hasPin: boolean;
  /** How whoever stands here can show that they are the owner; null where they are not. */
  proof: OwnerProof;
}

/**
 * A branch without a PIN lets its staff take back goods and unpaid orders. To void a sale as if it had never been takes the owner,
 * who has to prove it only where somebody else may stand at their till.
 */
export function permissionFor(
  deed: VoidDeed,
  { isReserved, hasPin, proof }: Situation,
): 'allowed' | 'pin' | 'password' | 'refused' {
  if (!isReserved) return 'allowed';
  if (hasPin) return 'pin';
  if (deed !== 'sale' || proof === 'nobody else') return 'allowed';
  return proof ?? 'refused';
}

const nameOf = ({ firstName, email, role }: KorvelSession) =>
  firstName || email || (role === 'owner' ? 'Owner' : 'Cashier');

/** Whether whoever works here may take it back, and what they have to show for it: all that void or refund ask this. */
export async function whoMayVoid(deed: VoidDeed): Promise<VoidPermission> {
  const session = await requireRight('pos.use');
  const [isReserved, hasPin, manager] = await Promise.all([
    isOwnerPinRequired(deed === 'refund' ? 'refunds' : 'voids'),
    hasVoidPin(),
    // In Cashier View nobody is the owner.
    whoMay('settings.manage'),
  ]);
  const ownProof = isOwnerHere(manager?.role) ? await ownerProofWithoutPin() : null;
  // In a practice shop a cashier learns how it is done: nothing there is anybody's.
  const proof = isPractice(session.businessId) ? 'nobody else' : ownProof;
  const permission = permissionFor(deed, { isReserved, hasPin, proof });
  switch (permission) {
    case 'allowed':
      return {
        answer: 'allowed',
        approval: approvedBy((await getAssignedPosCashier())?.name || nameOf(session)),
      };
    case 'pin':
      return {
        answer: 'asks',
        for: 'pin',
        approve: async (pin) => ((await verifyVoidPin(pin)).authorized ? approvedBy('Owner PIN') : undefined),
      };
    case 'password':
      return {
        answer: 'asks',
        for: 'password',
        approve: async (password) =>
          (await isOwnPassword(password)) ? approvedBy(nameOf(session)) : undefined,
      };
    case 'refused':
      return { answer: 'refused', why: ONLY_THE_OWNER };
  }
}

/** The approval of somebody who decides about what others have sold. */
export const approvalOfDecider = async (): Promise<Approval> =>
  approvedBy(nameOf(await requireRight('remittance.approve')));

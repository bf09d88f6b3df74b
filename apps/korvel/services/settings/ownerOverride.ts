import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { canProveOwnPassword } from '@/apps/korvel/services/session/login/ownPassword';

/**
 * How whoever stands at a till whose owner is signed in, and has no PIN yet, can show that they are the owner. "Nobody
 * else" has no proof and needs none: there is neither an account nor a cashier. Null where somebody else sells.
 */
export type OwnerProof = 'password' | 'nobody else' | null;

export async function ownerProofWithoutPin(): Promise<OwnerProof> {
  if (await canProveOwnPassword()) return 'password';
  return (await getAssignedPosCashier()) ? null : 'nobody else';
}

import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { getBranchReceiptProfile } from '@/apps/korvel/services/workspace/businessProfile';
import type { PaperIdentity } from './papers/branchTemplates';

/** Whose papers are made here, and who signs them. */
export async function paperIdentity(): Promise<PaperIdentity> {
  const session = await getKorvelSession();
  if (!session) throw new UserActionError('Sign in to the selected Duvozoz business and branch.');
  const { businessId, branchId, firstName, email } = session;
  const profile = await getBranchReceiptProfile(businessId, branchId);
  return {
    businessId,
    branchId,
    businessName: profile.businessName?.trim() || session.businessName || 'Plenbo',
    branchName: session.branchName || profile.branchName || 'Main Branch',
    branchAddress: profile.address?.trim() || undefined,
    preparedBy: firstName?.trim() || profile.ownerFirstName?.trim() || email || 'Authorized user',
  };
}

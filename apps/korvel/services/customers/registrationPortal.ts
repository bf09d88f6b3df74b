import { registrationPortals } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { RegistrationPortal } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { requestOperationalSync } from '@/apps/korvel/services/cloud/uploadSignal';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { openCloud } from '@/platform/cloud/openCloud';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { withinTime } from '@/platform/values/withinTime';

// The link by which customers get a card by themselves.

const ANSWER_MS = 5000;

async function portalInCloud({ businessId, branchId }: BranchScope): Promise<RegistrationPortal | undefined> {
  const cloud = isCloudWorkspaceScope(businessId, branchId) ? await openCloud() : null;
  const asked = cloud
    ?.from('korvel_customer_registration_portals')
    .select()
    .eq('branch_id', branchId)
    .maybeSingle()
    .throwOnError();
  const row = asked && (await withinTime(asked, ANSWER_MS, 'late')).data;
  return row ? registrationPortals.options.cloud?.fromRow(row) : undefined;
}

export const getPortal = async (branch: BranchScope): Promise<RegistrationPortal | undefined> =>
  (await registrationPortals.find(branch, { order: 'updated_at DESC', limit: 1 }))[0];

/** A new link: the old one stops working. */
export async function rotatePortal({ businessId, branchId }: BranchScope): Promise<RegistrationPortal> {
  await requireRight('membership.manage');
  const portal: RegistrationPortal = {
    id: namedUuid('registration portal', businessId, branchId),
    businessId,
    branchId,
    publicToken: newUuid(),
    status: 'active',
    updatedAt: new Date().toISOString(),
  };
  const [saved = portal] = await registrationPortals.save([portal]);
  requestOperationalSync('loyalty');
  return saved;
}

/** The link that is there, or a first one. A new device may not have heard yet of the one that hangs at the counter. */
export const ensurePortal = async (branch: BranchScope): Promise<RegistrationPortal> =>
  (await getPortal(branch)) ?? (await portalInCloud(branch).catch(() => undefined)) ?? rotatePortal(branch);

/** Null where the app knows no address on the web. */
export const buildRegistrationUrl = (token: string): string | null =>
  KORVEL_WEB_APP_URL && `${KORVEL_WEB_APP_URL}/rewards-register?portal=${encodeURIComponent(token)}`;

import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { placeKey, queuedTimes } from '@/apps/korvel/offline/store/waitingRows';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { canViewWorkspaceBranchDomain } from '@/apps/korvel/services/workspace/branchVisibility';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { openCloud } from '@/platform/openCloud';

const NEWEST = 200;

/** The branches whose hand-overs are shown here: this one first, then those that the owner shows to it. */
export async function branchesWithRemittances(businessId: string, branchId: string): Promise<string[]> {
  const { workspaceMainVisibility: grants } = await getBusinessProfile(businessId);
  const others = Object.keys(grants?.[branchId] ?? {}).filter(
    (other) => other !== branchId && canViewWorkspaceBranchDomain(grants, branchId, other, 'remittance'),
  );
  return [branchId, ...others];
}

/** A device is told of its own branch by itself; of others it asks for what is new when somebody looks. */
export async function refreshRemittances(businessId: string, branchIds: readonly string[]): Promise<void> {
  const asked = branchIds.filter((branchId) => isCloudWorkspaceScope(businessId, branchId));
  const fromRow = remittances.options.cloud?.fromRow;
  const cloud = asked.length > 0 ? await openCloud() : null;
  if (!cloud || !fromRow) return;
  const { data } = await cloud
    .from('korvel_remittances')
    .select('*')
    .eq('business_id', businessId)
    .in('branch_id', asked)
    .order('created_at', { ascending: false })
    .limit(NEWEST);
  const found = (data ?? []).map(fromRow);
  if (found.length === 0) return;
  await writeTogether(async (together) => {
    // What was decided here and has yet to go up is newer.
    const waiting = await queuedTimes(remittances.name, found, together);
    const known = new Map(
      (
        await remittances.getMany(
          { businessId },
          found.map(({ id }) => id),
          together,
        )
      ).map((remittance) => [remittance.id, remittance.updatedAt]),
    );
    const fresh = found.filter(
      (remittance) => !waiting.has(placeKey(remittance)) && known.get(remittance.id) !== remittance.updatedAt,
    );
    if (fresh.length === 0) return;
    await remittances.sync.write(
      fresh.map((record) => ({ record, base: null })),
      together,
    );
    remittances.sync.announce(together);
  });
}

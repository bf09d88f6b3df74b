import { type BranchPin, branchPins } from '@/apps/korvel/offline/settings/sharedPinRecords';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { knownDatasets } from '@/apps/korvel/offline/sync/syncCursors';
import { openCloud } from '@/platform/cloud/openCloud';
import { withinTime } from '@/platform/values/withinTime';

const ANSWER_MS = 5000;

/**
 * Fetches the PIN of a branch to a device that the cloud has yet to tell of it: an owner who has just logged in would be asked
 * for a first one, which replaced the branch's own on every till. Undefined where there is none; rejects when the cloud gives no
 * answer.
 */
export async function learnBranchPin(branch: BranchScope): Promise<BranchPin | undefined> {
  const { businessId, branchId } = branch;
  if ((await knownDatasets(branch))(readers.employees.dataset)) return undefined;
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const asked = cloud
    .from('korvel_branch_pins')
    .select()
    .eq('business_id', businessId)
    .eq('id', branchId)
    .maybeSingle()
    .throwOnError();
  const { data: row } = await withinTime(asked, ANSWER_MS, 'late');
  const pin = row ? branchPins.options.cloud?.fromRow(row) : undefined;
  if (!pin) return undefined;
  return writeTogether(async (together) => {
    const known = await branchPins.get(branch, branchId, together);
    if (known) return known;
    // Kept, as it guards the way back from Cashier View also when the network is gone by then.
    await branchPins.sync.write([{ record: pin, base: null }], together);
    branchPins.sync.announce(together);
    return pin;
  });
}

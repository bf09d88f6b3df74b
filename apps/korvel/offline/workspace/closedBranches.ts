import { branchesOfClosedTills } from '@/apps/korvel/offline/devices/tillKeys';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

/** The branches that their owner has closed, as this device has heard last: one that stands there sells no more. */
const closed = createJsonStore<Readonly<Record<string, readonly string[]>>>({
  key: 'korvel.closedBranches.v1',
  defaults: () => ({}),
  owner: 'installation',
});

export async function noteClosedBranches(businessId: string, branchIds: readonly string[]): Promise<void> {
  await closed.update((all) =>
    String(all[businessId] ?? []) === String(branchIds) ? all : { ...all, [businessId]: branchIds },
  );
}

/**
 * The closed branches that this device has heard of: from the owner, who closes one in the list of branches,
 * or at a till, which is told that it is closed.
 */
export const closedBranches = async (businessId: string): Promise<string[]> => [
  ...((await closed.load())[businessId] ?? []),
  ...(await branchesOfClosedTills(businessId)),
];

export const isClosedBranch = async ({ businessId, branchId }: BranchScope): Promise<boolean> =>
  (await closedBranches(businessId)).includes(branchId);

export const onBranchesClosed = (listener: () => void): (() => void) => closed.subscribe(() => listener());

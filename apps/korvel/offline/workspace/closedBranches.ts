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

export const isClosedBranch = async ({ businessId, branchId }: BranchScope): Promise<boolean> =>
  (await closed.load())[businessId]?.includes(branchId) === true;

export const onBranchesClosed = (listener: () => void): (() => void) => closed.subscribe(() => listener());

import { keyValueStore } from '@/platform/storage/keyValueStore';

/** When another tab writes such a key, it has emptied the stores. */
export const EPOCH_PREFIX = 'korvel.branchResetEpoch:';

export const branchResetEpochKey = (businessId: string, branchId: string): string =>
  `${EPOCH_PREFIX}${businessId}:${branchId}`;

/**
 * Answers after which reset of each branch this device's records were made. Asked for before the records are
 * read: a reset in between then leaves nothing to send, or is noticed by the cloud.
 */
export async function epochsOf(
  businessId: string,
  branchIds: Iterable<string | undefined>,
): Promise<Record<string, number>> {
  const branches = [...new Set(branchIds)].flatMap((branchId) => branchId ?? []);
  const found = await keyValueStore.multiGet(
    branches.map((branch) => branchResetEpochKey(businessId, branch)),
  );
  return Object.fromEntries(branches.map((branch, index) => [branch, Number(found[index]?.[1] ?? 0) || 0]));
}

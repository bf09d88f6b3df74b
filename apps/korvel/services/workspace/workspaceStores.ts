import { createJsonStore, createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchReceiptProfile, BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { type StoredProfile, withProfileDefaults } from './sharedProfile';

const asList = (stored: unknown): BranchRecord[] | null => (Array.isArray(stored) ? stored : null);

export const branchLists = createJsonStoreFamily<BranchRecord[] | null>({
  prefix: 'korvel.branches.cache.',
  keyOf: (businessId) => `korvel.branches.cache.${businessId}`,
  defaults: () => null,
  normalize: asList,
});

export const transferLists = createJsonStoreFamily<BranchRecord[] | null>({
  prefix: 'korvel.transferBranches.cache.',
  keyOf: (businessId) => `korvel.transferBranches.cache.${businessId}`,
  defaults: () => null,
  normalize: asList,
});

/** Earlier versions kept them on each device by itself. Only ever read. */
export const earlierReceipts = createJsonStoreFamily<BranchReceiptProfile>({
  prefix: 'ortano:',
  keyOf: (businessId, branchId) => `ortano:${businessId}:branch:${branchId}:receipt-profile:v1`,
  defaults: () => ({}),
});

function asProfile(stored: unknown): StoredProfile | null {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return null;
  return withProfileDefaults(stored as StoredProfile);
}

export const businessProfiles = createJsonStoreFamily<StoredProfile | null>({
  prefix: 'ortano:',
  keyOf: (businessId) => `ortano:${businessId}:profile:v1`,
  defaults: () => null,
  normalize: asProfile,
});

/** The one profile of the device from before it could hold several businesses. Only ever read. */
export const oldDeviceProfile = createJsonStore<StoredProfile | null>({
  key: 'korvel.businessProfile.v1',
  defaults: () => null,
  normalize: asProfile,
});

import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { PROFILE_DEFAULTS } from './profileDefaults';

// All devices of a business share most of its settings. Each device remembers what it last saw in the cloud and
// which settings were saved here since: with both, two devices may change the business at the same moment and
// neither takes back what the other did.

const SHARED_PROFILE_FIELDS = [
  'businessType',
  'foodServicePaymentFlow',
  'country',
  'currency',
  'timezone',
  'defaultBranchId',
  'branchPricingModes',
  'branchPricingUpdatedAt',
  'branchInventoryShares',
  'branchInventorySharesUpdatedAt',
  'branchInventoryModes',
  'branchInventoryModesUpdatedAt',
  'workspaceMainVisibility',
  'workspaceMainVisibilityUpdatedAt',
  'blindRemittanceEnabled',
  'businessName',
  'address',
  'latitude',
  'longitude',
  'branchPlaces',
  'phone',
  'email',
  'tin',
  'vatStatus',
  'taxEnabled',
  'taxRate',
  'documentPrimaryColor',
  'documentSoftColor',
  'documentOperatorName',
  'documentPreparedByName',
  'documentApprovedByName',
  'salesContractTruckingLabel',
  'salesContractLaborLabel',
  'salesContractAccountTerm',
  'salesContractPaymentTerms',
  'salesContractDeliveryTerms',
  'salesContractDeliveryInstructions',
  'salesContractValidityTerms',
  'salesContractPayee',
  'salesContractConformeTerms',
  'taxPriceMode',
  'taxName',
  'taxApplyToServiceCharge',
  'taxShowOnReceipt',
  'logoUrl',
  'hideNameIfLogo',
  'thermalHeader',
  'poweredByVisible',
  'vatRegistrationNumber',
  'receiptPrefix',
  'receiptPreferredLink',
  'receiptQrLinks',
  'receiptFooterMessage',
  'receiptTitle',
  'returnPolicy',
  'receiptFields',
  'receiptLayout',
  'inventorySlipTitle',
  'inventorySlipPrimaryColor',
  'inventorySlipSoftColor',
  'inventorySlipSignatories',
  'branchReceipts',
  'serviceChargeEnabled',
  'serviceChargeRate',
  'serviceChargeName',
  'serviceChargeApplyTo',
  'serviceChargeTrades',
  'serviceChargeShowOnReceipt',
  'serviceChargeUpdatedAt',
  'serviceChargeChangeNote',
] as const satisfies readonly (keyof BusinessProfile)[];

export type SharedProfileField = (typeof SHARED_PROFILE_FIELDS)[number];

/** The business's settings as its cloud row holds them. Fields of a newer app version pass through untouched. */
export type SharedProfile = Partial<Record<SharedProfileField, unknown>> & { cloudUpdatedAt?: unknown };

export interface CloudAgreement {
  /** The cloud's copy when this device last read or wrote it; none before it first did. */
  seen?: SharedProfile;
  /** The fields that were saved here and have not reached the cloud, with the time of the save. */
  unsent: Partial<Record<SharedProfileField, string>>;
}

/** A profile as it is stored on the device. */
export type StoredProfile = BusinessProfile & { cloudAgreement?: CloudAgreement };

type Entries = Record<string, unknown>;

function isEntries(value: unknown): value is Entries {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Equal as stored JSON, whatever order a database gave the keys of an object. */
export function sameSetting(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, index) => sameSetting(item, b[index]));
  }
  if (!isEntries(a) || !isEntries(b)) return (a ?? null) === (b ?? null);
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((key) => sameSetting(a[key], b[key]));
}

/**
 * One setting that was changed on both sides of what both had seen. A map, such as the price authority by
 * branch, is merged entry by entry; of two values for the very same thing one has to give way.
 */
function mergeSetting(seen: unknown, mine: unknown, theirs: unknown, mineWins: boolean): unknown {
  if (sameSetting(theirs, seen)) return mine;
  if (sameSetting(mine, seen)) return theirs;
  if (!isEntries(mine) || !isEntries(theirs)) return mineWins ? mine : theirs;
  const before = isEntries(seen) ? seen : {};
  const merged: Entries = {};
  for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const value = mergeSetting(before[key], mine[key], theirs[key], mineWins);
    if (value !== undefined) merged[key] = value;
  }
  return merged;
}

function isLater(a: unknown, b: unknown): boolean {
  const [first, second] = [Date.parse(String(a)), Date.parse(String(b))];
  return Number.isFinite(first) && !(first <= second);
}

const defaults: Entries = { ...PROFILE_DEFAULTS };

/**
 * A profile stored before devices kept this memory: its own settings count as saved at its last save, so that
 * they win only over an older copy in the cloud.
 */
function agreementOfOlderProfile(profile: StoredProfile): CloudAgreement {
  const { cloudUpdatedAt } = profile;
  if (!cloudUpdatedAt) return { unsent: {} };
  const own = SHARED_PROFILE_FIELDS.filter((field) => !sameSetting(profile[field], defaults[field]));
  return { seen: {}, unsent: Object.fromEntries(own.map((field) => [field, cloudUpdatedAt])) };
}

const agreementOf = (profile: StoredProfile): CloudAgreement =>
  profile.cloudAgreement ?? agreementOfOlderProfile(profile);

/** The defaults below everything that the profile holds. A setting that was taken away is gone, not `undefined`. */
export function withProfileDefaults(profile: StoredProfile): StoredProfile {
  const held = Object.entries(profile).filter(([, value]) => value !== undefined);
  return { ...PROFILE_DEFAULTS, ...(Object.fromEntries(held) as unknown as StoredProfile) };
}

/** The profile after a save, which marks what it really changed as waiting for the cloud. */
export function applySave(
  current: StoredProfile,
  patch: Partial<BusinessProfile>,
  savedAt: string,
): StoredProfile {
  const { seen, unsent } = agreementOf(current);
  const next = withProfileDefaults({ ...current, ...patch, cloudUpdatedAt: savedAt });
  const changed = SHARED_PROFILE_FIELDS.filter((field) => !sameSetting(next[field], current[field]));
  const marks = Object.fromEntries(changed.map((field) => [field, savedAt]));
  return { ...next, cloudAgreement: { seen, unsent: { ...unsent, ...marks } } };
}

/**
 * A cloud whose copy is older than the one that this device has seen was put back from yesterday's: what was saved since is on the devices
 * alone, and counts as saved here. Left to whoever may save it.
 */
export function withLostSettings(local: StoredProfile, cloud: SharedProfile): StoredProfile {
  const { seen, unsent } = agreementOf(local);
  const savedAt = seen?.cloudUpdatedAt;
  if (!seen || typeof savedAt !== 'string' || !isLater(savedAt, cloud.cloudUpdatedAt)) return local;
  const lost = SHARED_PROFILE_FIELDS.filter((field) => !sameSetting(seen[field], cloud[field]));
  const marks = Object.fromEntries(lost.map((field) => [field, savedAt]));
  return { ...local, cloudAgreement: { seen: cloud, unsent: { ...marks, ...unsent } } };
}

/**
 * The profile after a look at the cloud's copy: settings changed elsewhere come in, settings saved here and not
 * yet sent stay.
 */
export function takeInCloudCopy(local: StoredProfile, cloud: SharedProfile): StoredProfile {
  const { seen, unsent } = agreementOf(local);
  const merged: Entries = { ...local };
  const waiting: CloudAgreement['unsent'] = {};
  for (const field of SHARED_PROFILE_FIELDS) {
    const [savedAt, mine, theirs, before] = [unsent[field], local[field], cloud[field], seen?.[field]];
    if (!savedAt) {
      if (!sameSetting(theirs, before)) merged[field] = theirs;
      continue;
    }
    // Without an earlier look at the cloud nobody can tell who changed it last, and this save was meant.
    const mineWins = !seen || theirs === undefined || isLater(savedAt, cloud.cloudUpdatedAt);
    merged[field] = mergeSetting(before, mine, theirs, mineWins);
    if (!sameSetting(merged[field], theirs)) waiting[field] = savedAt;
  }
  const newest = isLater(local.cloudUpdatedAt, cloud.cloudUpdatedAt) ? local : cloud;
  merged.cloudUpdatedAt = newest.cloudUpdatedAt;
  merged.cloudAgreement = { seen: cloud, unsent: waiting };
  return withProfileDefaults(merged as unknown as StoredProfile);
}

export function unsentSettings(profile: StoredProfile): SharedProfileField[] {
  return Object.keys(agreementOf(profile).unsent) as SharedProfileField[];
}

/** The cloud's copy with `fields` as this profile has them. */
export function withSettings(
  cloud: SharedProfile,
  profile: StoredProfile,
  fields: readonly SharedProfileField[],
): SharedProfile {
  const copy: SharedProfile = { ...cloud, cloudUpdatedAt: profile.cloudUpdatedAt };
  for (const field of fields) {
    if (profile[field] === undefined) delete copy[field];
    else copy[field] = profile[field];
  }
  return copy;
}

/** The profile once the cloud has taken `fields` as `sent` had them. What was saved during the upload still waits. */
export function markSent(
  current: StoredProfile,
  sent: StoredProfile,
  fields: readonly SharedProfileField[],
  cloud: SharedProfile,
): StoredProfile {
  const waiting = { ...agreementOf(current).unsent };
  for (const field of fields) {
    if (sameSetting(current[field], sent[field])) delete waiting[field];
  }
  return { ...current, cloudAgreement: { seen: cloud, unsent: waiting } };
}

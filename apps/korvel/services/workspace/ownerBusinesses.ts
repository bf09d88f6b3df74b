import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { OwnerBusinessRecord } from '@/apps/korvel/offline/workspace/types';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';

const KORVEL_ACTIVE_BUSINESS_KEY = 'korvel.activeBusiness.v1';

export interface OwnerBusinessSnapshot {
  businessId: string;
  branchId: string;
  ownerUserId: string;
  ownerName: string;
  ownerEmail: string;
  businessName: string;
  businessType: string;
  branchName: string;
  country: string;
  currency: string;
  timezone: string;
}

export type OwnerBusinessPatch = Partial<Omit<OwnerBusinessRecord, 'businessId' | 'updatedAt'>>;

function asRecord(stored: unknown): OwnerBusinessRecord | null {
  if (typeof stored !== 'object' || stored === null) return null;
  const record = stored as OwnerBusinessRecord;
  return { ...record, businessType: normalizeBusinessVertical(record.businessType) };
}

/** All businesses of this device, newest first. */
const queue = createJsonStore<OwnerBusinessRecord[]>({
  key: 'korvel.ownerOnboarding.queue.v1',
  owner: 'installation',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored.flatMap((entry) => asRecord(entry) ?? []) : []),
});

/** The latest of them once more. */
const active = createJsonStore<OwnerBusinessRecord | null>({
  key: KORVEL_ACTIVE_BUSINESS_KEY,
  owner: 'installation',
  defaults: () => null,
  normalize: asRecord,
});

function slugOf(text: string, fallback: string): string {
  const slug = text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  return slug.slice(0, 48) || fallback;
}

/** Records a business whose ids exist already, and makes it the active one. */
export async function registerOwnerBusinessSnapshot(
  input: OwnerBusinessSnapshot,
): Promise<OwnerBusinessRecord> {
  const now = new Date().toISOString();
  const [businessName, branchName] = [input.businessName.trim(), input.branchName.trim()];
  const record: OwnerBusinessRecord = {
    businessId: input.businessId,
    businessSlug: slugOf(businessName, 'ortano-workspace'),
    businessName,
    businessType: normalizeBusinessVertical(input.businessType),
    country: input.country,
    currency: input.currency,
    timezone: input.timezone,
    defaultBranchId: input.branchId,
    defaultBranchSlug: slugOf(branchName, 'main-branch'),
    defaultBranchName: branchName || 'Main Branch',
    ownerName: input.ownerName.trim(),
    ownerEmail: input.ownerEmail.trim().toLowerCase(),
    ownerUserId: input.ownerUserId,
    ownerRole: 'owner',
    branchAccess: 'all',
    accessibleBranchIds: ['*'],
    authStatus: 'local_only',
    syncStatus: 'pending',
    createdAt: now,
    updatedAt: now,
  };
  await queue.update((records) => {
    const earlier = records.find((other) => other.businessId === record.businessId);
    if (earlier) record.createdAt = earlier.createdAt;
    return [record, ...records.filter((other) => other !== earlier)];
  });
  return (await active.update(() => record)) ?? record;
}

async function changeRecords(
  change: (record: OwnerBusinessRecord) => OwnerBusinessRecord,
): Promise<[OwnerBusinessRecord | null, OwnerBusinessRecord[]]> {
  const latest = await active.update((record) => record && change(record));
  return [latest, await queue.update((records) => records.map(change))];
}

export async function updateOwnerBusinessRecord(
  businessId: string,
  patch: OwnerBusinessPatch,
): Promise<OwnerBusinessRecord | null> {
  const updatedAt = new Date().toISOString();
  const [latest, records] = await changeRecords((record) =>
    record.businessId === businessId ? { ...record, ...patch, updatedAt } : record,
  );
  return [latest, ...records].find((record) => record?.businessId === businessId) ?? null;
}

/** The owner's records go along when the cloud gives the owner another user id. */
export async function adoptOwnerUser(localUserId: string, cloudUserId: string): Promise<void> {
  await changeRecords((record) =>
    record.ownerUserId === localUserId ? { ...record, ownerUserId: cloudUserId } : record,
  );
}

/** The records name a business's first branch: they follow when it gets a new name. */
export async function renameOwnerBusinessBranch(rename: {
  businessId: string;
  branchId: string;
  branchName: string;
  updatedAt: string;
}): Promise<void> {
  const { businessId, branchId, branchName, updatedAt } = rename;
  await changeRecords((record) =>
    record.businessId === businessId && record.defaultBranchId === branchId
      ? { ...record, defaultBranchName: branchName, updatedAt }
      : record,
  );
}

export async function findOwnerBusinessByEmail(email: string): Promise<OwnerBusinessRecord | null> {
  const address = email.trim().toLowerCase();
  if (!address) return null;
  const records = await listOwnerBusinesses();
  return records.find((record) => record.ownerEmail?.trim().toLowerCase() === address) ?? null;
}

/** A record that cannot be read counts as none. */
export async function getActiveOwnerBusiness(): Promise<OwnerBusinessRecord | null> {
  return active.load().catch(() => null);
}

async function listQueuedOwnerBusinesses(): Promise<OwnerBusinessRecord[]> {
  return queue.load().catch(() => []);
}

/** Every business of this device once, the active one first. */
export async function listOwnerBusinesses(): Promise<OwnerBusinessRecord[]> {
  const [latest, records] = await Promise.all([getActiveOwnerBusiness(), listQueuedOwnerBusinesses()]);
  return latest ? [latest, ...records.filter((record) => record.businessId !== latest.businessId)] : records;
}

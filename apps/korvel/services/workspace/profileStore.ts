import { createJsonStore, createJsonStoreFamily } from '@/apps/korvel/offline/store/jsonStore';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/records';
import { PROFILE_DEFAULTS } from './profileDefaults';
import { type StoredProfile, sameSetting, withProfileDefaults } from './sharedProfile';

function asProfile(stored: unknown): StoredProfile | null {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return null;
  return withProfileDefaults(stored as StoredProfile);
}

const profiles = createJsonStoreFamily<StoredProfile | null>({
  prefix: 'ortano:',
  keyOf: (businessId) => `ortano:${businessId}:profile:v1`,
  defaults: () => null,
  normalize: asProfile,
});

/** The one profile of the device from before it could hold several businesses. Only ever read. */
const oldDeviceProfile = createJsonStore<StoredProfile | null>({
  key: 'korvel.businessProfile.v1',
  defaults: () => null,
  normalize: asProfile,
});

async function takeOverOldProfile(businessId: string): Promise<StoredProfile | null> {
  const old = await oldDeviceProfile.load();
  if (!old || (old.businessId && old.businessId !== businessId)) return null;
  return profiles.of(businessId).update((current) => current ?? { ...old, businessId });
}

const neverSaved = new Map<string, StoredProfile>();

/** The same object at every call, so that a screen can tell that nothing has changed. */
function defaultProfile(businessId: string): StoredProfile {
  const profile = neverSaved.get(businessId) ?? { businessId, ...PROFILE_DEFAULTS };
  neverSaved.set(businessId, profile);
  return profile;
}

const listeners = new Set<(businessId: string) => void>();
/** What this tab last knew of each business that it has read. */
const known = new Map<string, BusinessProfile>();

export function onProfileChange(listener: (businessId: string) => void): () => void {
  const entry = (businessId: string) => listener(businessId);
  listeners.add(entry);
  return () => {
    listeners.delete(entry);
  };
}

function hear(businessId: string, stored: StoredProfile | null) {
  const before = known.get(businessId);
  const profile = publicProfile(stored ?? defaultProfile(businessId));
  if (!before || sameSetting(before, profile)) return;
  known.set(businessId, profile);
  for (const listener of [...listeners]) listener(businessId);
}

const followed = new Set<string>();

/** Whoever changes the profile is heard: this tab, another one of the browser, a backup that is put back. */
function profileOf(businessId: string) {
  const store = profiles.of(businessId);
  if (!followed.has(businessId)) store.subscribe((stored) => hear(businessId, stored));
  followed.add(businessId);
  return store;
}

export async function readProfile(businessId: string): Promise<StoredProfile> {
  try {
    const stored = (await profileOf(businessId).load()) ?? (await takeOverOldProfile(businessId));
    const profile = stored ?? defaultProfile(businessId);
    if (!known.has(businessId)) known.set(businessId, publicProfile(profile));
    return profile;
  } catch {
    return defaultProfile(businessId);
  }
}

export function peekProfile(businessId: string): StoredProfile | undefined {
  const held = profiles.of(businessId).peek();
  return held === null ? defaultProfile(businessId) : held;
}

const publicParts = new WeakMap<StoredProfile, BusinessProfile>();

/** What the rest of the app sees of a stored profile; the same object for the same stored one. */
export function publicProfile(stored: StoredProfile): BusinessProfile {
  const known = publicParts.get(stored);
  if (known) return known;
  const { cloudAgreement: _, ...profile } = stored;
  publicParts.set(stored, profile);
  return profile;
}

/** Changes of one business apply in call order, each to the profile that the one before left. */
export async function changeProfile(
  businessId: string,
  change: (current: StoredProfile) => StoredProfile,
): Promise<{ previous: StoredProfile; next: StoredProfile }> {
  await readProfile(businessId);
  let previous = defaultProfile(businessId);
  const next = await profileOf(businessId).update((stored) => {
    previous = stored ?? defaultProfile(businessId);
    const changed = { ...change(previous), businessId };
    return sameSetting(changed, previous) ? stored : changed;
  });
  return { previous, next: next ?? previous };
}

export const forgetProfiles = (): void => profiles.forgetAll();

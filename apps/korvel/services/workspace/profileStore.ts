import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { PROFILE_DEFAULTS } from './profileDefaults';
import { type StoredProfile, sameSetting } from './sharedProfile';
import { businessProfiles, oldDeviceProfile } from './workspaceStores';

async function takeOverOldProfile(businessId: string): Promise<StoredProfile | null> {
  const old = await oldDeviceProfile.load();
  if (!old || (old.businessId && old.businessId !== businessId)) return null;
  return businessProfiles.of(businessId).update((current) => current ?? { ...old, businessId });
}

const neverSaved = new Map<string, StoredProfile>();

/** The same object at every call, so that a screen can tell that nothing has changed. */
function defaultProfile(businessId: string): StoredProfile {
  const profile = neverSaved.get(businessId) ?? { businessId, ...PROFILE_DEFAULTS };
  neverSaved.set(businessId, profile);
  return profile;
}

const listeners = new Set<(businessId: string) => void>();
/** The profile of each business as this tab last read it. */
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
  cacheAsideService.publish(['settings', 'workspace']);
}

const followed = new Set<string>();

/**
 * Hears of every change of the profile: from this tab, another one of the browser, a backup that is put back.
 */
function profileOf(businessId: string) {
  const store = businessProfiles.of(businessId);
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
  const held = businessProfiles.of(businessId).peek();
  return held === null ? defaultProfile(businessId) : held;
}

const publicParts = new WeakMap<StoredProfile, BusinessProfile>();

/** The part of a stored profile that the rest of the app sees; the same object for the same stored one. */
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

export const forgetProfiles = (): void => businessProfiles.forgetAll();

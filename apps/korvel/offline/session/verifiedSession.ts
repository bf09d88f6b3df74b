import { beginSitting, endSitting } from '@/apps/korvel/offline/devices/sittings';
import type { KorvelSession, VerifiedSessionRecord } from '@/apps/korvel/offline/session/types';
import { isClockDoubtful } from '@/apps/korvel/offline/store/believedClock';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { measurePerf } from '@/platform/app/perf';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { noteOwner } from './deviceAccounts';
import { isKorvelRole, ownsBusiness } from './roles';
import { clearKorvelSessionMemory } from './sessionMemory';

const RECORD_KEY = 'korvel.session.verified.v1';
const MONITOR_COPY_KEY = 'korvel.session.owner_monitor.recovery.v1';
const PAIRED_COPY_KEY = 'korvel.session.paired_device.recovery.v1';
const LOGOUT_KEY = 'korvel.session.explicit_logout.v1';

const DAY_MS = 24 * 60 * 60 * 1000;
const VALID_FOR_MS = 30 * DAY_MS;

export type VerifiedSessionExtras = Pick<VerifiedSessionRecord, 'pairedDeviceMode'>;

/** Nothing for a value that is unreadable or incomplete. */
function parseAnyRecord(text: string | null | undefined): VerifiedSessionRecord | null {
  if (!text) return null;
  try {
    const record = JSON.parse(text) as Partial<VerifiedSessionRecord> | null;
    const complete = record?.userId && record.businessId && record.branchId && isKorvelRole(record.role);
    return complete && Date.parse(record.expiresAt ?? '') ? (record as VerifiedSessionRecord) : null;
  } catch {
    return null;
  }
}

/** Nothing either for a sign-in that has run out. It stays where it is: the clock may be what is wrong. */
function parseRecord(text: string | null | undefined): VerifiedSessionRecord | null {
  const record = parseAnyRecord(text);
  return record && Date.parse(record.expiresAt) > Date.now() ? record : null;
}

const hasSecureStore = () => secureStore.isAvailable().catch(() => false);

function readMainRecord(): Promise<string | null> {
  return measurePerf('storage:verified-session-read', async () =>
    (await hasSecureStore()) ? secureStore.getItem(RECORD_KEY) : keyValueStore.getItem(RECORD_KEY),
  );
}

function writeMainRecord(record: VerifiedSessionRecord): Promise<void> {
  return measurePerf('storage:verified-session-write', async () =>
    ((await hasSecureStore()) ? secureStore : keyValueStore).setItem(RECORD_KEY, JSON.stringify(record)),
  );
}

async function readCopy(
  key: string,
  counts: (record: VerifiedSessionRecord) => boolean,
): Promise<VerifiedSessionRecord | null> {
  const text = await keyValueStore.getItem(key);
  const record = parseAnyRecord(text);
  if (record && counts(record)) return parseRecord(text);
  if (text !== null) await keyValueStore.removeItem(key);
  return null;
}

const readMonitorCopy = () => readCopy(MONITOR_COPY_KEY, ({ role }) => role === 'owner_monitor');
const readPairedCopy = () => readCopy(PAIRED_COPY_KEY, ({ pairedDeviceMode }) => Boolean(pairedDeviceMode));

async function writeRecord(record: VerifiedSessionRecord): Promise<void> {
  await writeMainRecord(record);
  const copies = [
    { key: MONITOR_COPY_KEY, kept: record.role === 'owner_monitor' },
    { key: PAIRED_COPY_KEY, kept: Boolean(record.pairedDeviceMode) },
  ];
  await keyValueStore.write({
    set: copies.filter(({ kept }) => kept).map(({ key }) => [key, JSON.stringify(record)] as const),
    remove: copies.filter(({ kept }) => !kept).map(({ key }) => key),
  });
  clearKorvelSessionMemory();
}

/**
 * A tablet whose battery was empty may believe that it is years ago, or months. Whatever is saved meanwhile must not have run out
 * when its clock is put right: then a term that the same user had stays the least.
 */
async function validFromNow(userId: string, previous: VerifiedSessionRecord | null) {
  const now = Date.now();
  const isSame = previous?.userId === userId;
  const held = isSame && (await isClockDoubtful()) ? Date.parse(previous.expiresAt) : 0;
  return {
    verifiedAt: new Date(now).toISOString(),
    expiresAt: new Date(Math.max(now + VALID_FOR_MS, held)).toISOString(),
  };
}

export async function saveVerifiedKorvelSession(
  session: KorvelSession,
  extras: VerifiedSessionExtras = {},
): Promise<void> {
  const { userId, email, firstName, businessId, branchId, role, businessVertical } = session;
  if (!userId || !businessId || !branchId) return;
  // A record that can no longer be read must not keep anybody from signing in.
  const previous = parseRecord(await readMainRecord().catch(() => null));
  const sameBusiness = previous?.businessId === businessId ? previous : null;
  const sameBranch = sameBusiness?.branchId === branchId ? sameBusiness : null;
  const term = await validFromNow(userId, previous);
  const record: VerifiedSessionRecord = {
    userId,
    email,
    firstName,
    businessId,
    branchId,
    role,
    businessVertical,
    businessName: session.businessName ?? sameBusiness?.businessName,
    branchName: session.branchName ?? sameBranch?.branchName,
    atMost: session.atMost,
    pairedDeviceMode: extras.pairedDeviceMode,
    ...term,
  };
  await writeRecord(record);
  if (ownsBusiness(role) && !record.atMost) await noteOwner(record);
  await beginSitting(record);
  await clearExplicitKorvelLogout();
}

/** When somebody was last confirmed to work here, by this device's clock. */
export async function lastVerifiedAt(userId: string): Promise<string | undefined> {
  const record = parseRecord(await readMainRecord());
  return record?.userId === userId ? record.verifiedAt : undefined;
}

/** Called when it was confirmed that this user works here: the 30 days begin anew, at most once a day. */
export async function renewVerifiedKorvelSession(userId: string): Promise<void> {
  const record = parseRecord(await readMainRecord());
  if (record?.userId !== userId) return;
  const renewed = { ...record, ...(await validFromNow(userId, record)) };
  if (Date.parse(renewed.expiresAt) - Date.parse(record.expiresAt) >= DAY_MS) await writeRecord(renewed);
}

/** A sign-in from while the clock ran ahead would never end: its 30 days begin once the clock is right. */
async function endInTime(record: VerifiedSessionRecord): Promise<void> {
  if (Date.parse(record.expiresAt) < Date.now() + VALID_FOR_MS + DAY_MS) return;
  const term = await validFromNow(record.userId, record);
  if (record.expiresAt !== term.expiresAt) await writeRecord({ ...record, ...term });
}

function sessionOf(record: VerifiedSessionRecord): KorvelSession {
  const { userId, email, firstName, businessId, branchId, role } = record;
  const { businessVertical, businessName, branchName, atMost } = record;
  return {
    userId,
    email,
    firstName,
    businessId,
    branchId,
    role,
    businessVertical,
    businessName,
    branchName,
    atMost,
  };
}

/**
 * Answers the session that a sign-in within the last 30 days left on this device, unless somebody signed out
 * since.
 */
export async function loadVerifiedKorvelSession(): Promise<KorvelSession | null> {
  const isSignedOut = hasExplicitKorvelLogout();
  // Read meanwhile: every start waits for both.
  const reading = readMainRecord();
  reading.catch(() => undefined);
  if (await isSignedOut) return null;
  const text = await reading.catch(() => undefined);
  const record = parseRecord(text);
  if (record) {
    await endInTime(record).catch(() => undefined);
    return sessionOf(record);
  }
  const copy = (await readMonitorCopy()) ?? (await readPairedCopy());
  if (copy) {
    await writeMainRecord(copy).catch(() => undefined);
    await endInTime(copy).catch(() => undefined);
    return sessionOf(copy);
  }
  if (text === undefined) await reading;
  else if (text !== null && !parseAnyRecord(text)) await clearVerifiedKorvelSession();
  return null;
}

/** An owner's sign-in that has run out: it opens no more by itself, but to their password. */
export async function loadExpiredOwner(email: string): Promise<VerifiedSessionRecord | null> {
  if (await hasExplicitKorvelLogout()) return null;
  const text = await readMainRecord();
  const record = parseAnyRecord(text);
  const isTheirs = record?.role === 'owner' && record.email?.toLowerCase() === email;
  return isTheirs && !parseRecord(text) ? record : null;
}

/** The owner has shown that it is they. The cloud confirmed nothing, so that the day of its last word stays. */
export async function reopenExpiredOwner(record: VerifiedSessionRecord): Promise<KorvelSession> {
  const { expiresAt } = await validFromNow(record.userId, record);
  const reopened = { ...record, expiresAt };
  await writeRecord(reopened);
  await beginSitting(reopened);
  return sessionOf(reopened);
}

export async function clearVerifiedKorvelSession(): Promise<void> {
  await Promise.allSettled([
    endSitting(),
    secureStore.removeItem(RECORD_KEY),
    keyValueStore.write({ remove: [RECORD_KEY, MONITOR_COPY_KEY, PAIRED_COPY_KEY] }),
  ]);
  clearKorvelSessionMemory();
}

/** Keeps this device signed out until the next session is saved. */
export async function markExplicitKorvelLogout(): Promise<void> {
  try {
    // First, or a screen that looks for the session in between would find the cloud's and save it again.
    await keyValueStore.setItem(LOGOUT_KEY, new Date().toISOString());
  } finally {
    await clearVerifiedKorvelSession();
  }
}

export async function clearExplicitKorvelLogout(): Promise<void> {
  await keyValueStore.removeItem(LOGOUT_KEY);
  clearKorvelSessionMemory();
}

export async function hasExplicitKorvelLogout(): Promise<boolean> {
  return Boolean(await keyValueStore.getItem(LOGOUT_KEY));
}

/**
 * Calls the listener when another tab of this browser has signed out the user of this one, or has signed in
 * somebody else.
 */
export function onUserChangedElsewhere(ownUser: () => string | undefined, listener: () => void): () => void {
  async function hasChanged(): Promise<boolean> {
    if (await hasExplicitKorvelLogout()) return true;
    // The session of whoever works here is saved anew now and then, and that must not disturb them.
    const record = parseRecord(await readMainRecord());
    return record !== null && record.userId !== ownUser();
  }
  return keyValueStore.onForeignChange(async (keys) => {
    const isAboutUser = keys.includes(LOGOUT_KEY) || keys.includes(RECORD_KEY);
    if (isAboutUser && (await hasChanged().catch(() => false))) listener();
  });
}

async function readMonitorRecord(): Promise<VerifiedSessionRecord | null> {
  const record = parseRecord(await readMainRecord()) ?? (await readMonitorCopy());
  return record?.role === 'owner_monitor' ? record : null;
}

/** Moves a watching owner to another branch; the sign-in gets no older or younger by it. */
export async function updateOwnerMonitorSelectedBranch(
  branchId: string,
  branchName: string,
  businessVertical?: BusinessVerticalId,
): Promise<void> {
  const record = await readMonitorRecord();
  if (!record) return;
  const place = { branchId, branchName, businessVertical: businessVertical ?? record.businessVertical };
  await writeRecord({ ...record, ...place, verifiedAt: new Date().toISOString() });
}

import { forgetTillKey, markTill, type TillKey, tillKeyOf } from '@/apps/korvel/offline/devices/tillKeys';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { keepPasswordlessOwner } from '@/apps/korvel/services/session/keptOwnerAccounts';
import { loadVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import {
  isCloudKorvelSession,
  mayWorkByTill,
  speaksFor,
  tillOf,
} from '@/apps/korvel/services/sync/cloudSession';
import { keyValueStore } from '@/platform/keyValueStore';
import { openCloud, takeSignIn } from '@/platform/openCloud';
import { readStoredAuthSession, replaceStoredAuthSession } from '@/platform/storedAuthSession';

// Staff with a quick PIN have no sign-in of their own. What they do goes to the cloud by that of the till.

export type TillStanding =
  | 'open'
  /** Nobody who manages roles has logged in on this device since it was set up. */
  | 'unconnected'
  /** The owner wants nothing more from this device. */
  | 'disconnected'
  /** Whoever works here may not any more. */
  | 'ended';

const listeners = new Set<() => void>();

/** Told when the till has signed in: the client of the cloud tells only of whoever logs in themselves. */
export function onTillSignIn(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

async function employeeOf({ userId, businessId }: KorvelSession): Promise<string> {
  const { employees } = await loadEmployeeCache();
  const isMeant = (own: string | undefined) => own === userId;
  const own = employees.find(
    (employee) =>
      employee.businessId === businessId && (isMeant(employee.id) || isMeant(employee.userAccountId)),
  );
  return own?.id ?? userId;
}

async function ask(key: TillKey, session: KorvelSession): Promise<{ hashedToken?: string; error?: string }> {
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const { id: tillId, secret } = key;
  const body = { action: 'signIn', tillId, secret, employeeId: await employeeOf(session) };
  const { data, error } = await cloud.functions.invoke('korvel-till', { body });
  if (!error) return data;
  const said = error.context instanceof Response ? await error.context.json().catch(() => null) : null;
  if (typeof said?.error !== 'string') throw error;
  return said;
}

/** Whether the cloud lets somebody in again whom it had sent away: a till at which nobody works hears of nothing. */
export async function isLetInAgain(session: KorvelSession): Promise<boolean> {
  const key = await tillKeyOf(session);
  return Boolean(key && !key.isDisconnected && (await ask(key, session)).hashedToken);
}

async function worksHere({ userId, branchId }: KorvelSession): Promise<boolean> {
  const session = await loadVerifiedKorvelSession();
  return session?.userId === userId && session.branchId === branchId;
}

const signedInUser = async () => (await readStoredAuthSession())?.user;

async function signIn(session: KorvelSession): Promise<TillStanding> {
  const before = await signedInUser();
  // Another tab was faster.
  if (speaksFor(before, session)) return 'open';
  const key = await tillKeyOf(session);
  if (!key || !(await worksHere(session))) return 'unconnected';
  if (key.isDisconnected) return 'disconnected';
  const { hashedToken, error } = await ask(key, session);
  if (error === 'till_disconnected') {
    await markTill(session, true);
    return 'disconnected';
  }
  if (error === 'till_unknown') {
    await forgetTillKey(session);
    return 'unconnected';
  }
  if (error === 'access_ended') return 'ended';
  if (!hashedToken) throw new Error(error);
  const granted = await takeSignIn(hashedToken);
  const isSame = (await signedInUser())?.id === before?.id && (await worksHere(session));
  if (!isSame) throw new Error('Somebody else has logged in.');
  await keepPasswordlessOwner();
  await replaceStoredAuthSession(granted);
  // As the client does for whoever logs in: asked to look itself, it may still find that somebody has just left.
  await (await openCloud())?.realtime.setAuth(granted.access_token);
  return 'open';
}

/** Signs the till in for whoever works at it. Rejects when the cloud gave no answer. */
export async function signInTill(session: KorvelSession): Promise<TillStanding> {
  if (!isCloudKorvelSession(session) || !mayWorkByTill(session)) return 'unconnected';
  // Of two sign-ins at once each would make the other's useless.
  const standing = await keyValueStore.withLock('korvel.till.signIn', () => signIn(session));
  if (standing === 'open') for (const listener of [...listeners]) listener();
  return standing;
}

/** What the cloud says of the till that is signed in here; undefined when it is none. */
export async function readTillStanding(session: KorvelSession): Promise<TillStanding | undefined> {
  const user = await signedInUser();
  const cloud = await openCloud();
  if (!user || !cloud || !tillOf(user)) return undefined;
  const { data, error } = await cloud
    .from('korvel_tills')
    .select('role_id, disconnected_at')
    .eq('auth_user_id', user.id)
    .maybeSingle();
  if (error) throw error;
  if (data?.role_id) return 'open';
  if (data && !data.disconnected_at) return 'ended';
  await markTill(session, true);
  return 'disconnected';
}

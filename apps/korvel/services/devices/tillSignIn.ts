import type { SupabaseClient } from '@supabase/supabase-js';
import {
  changeTillKey,
  forgetTillKey,
  inTurnOfTill,
  markTill,
  newTillSecret,
  type TillKey,
  tillKeyOf,
} from '@/apps/korvel/offline/devices/tillKeys';
import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import type { KorvelSession } from '@/apps/korvel/offline/session/records';
import { forgetPinHash, lastPinSalt, learnPinHash } from '@/apps/korvel/offline/settings/sharedPins';
import { waitingStates } from '@/apps/korvel/offline/store/waitingRows';
import { isSelf } from '@/apps/korvel/services/employees/employeeRules';
import { hashQuickPin } from '@/apps/korvel/services/employees/quickPin';
import { keepPasswordlessOwner } from '@/apps/korvel/services/session/accounts/keptOwnerAccounts';
import { loadVerifiedKorvelSession } from '@/apps/korvel/services/session/verifiedSession';
import {
  isCloudKorvelSession,
  mayWorkByTill,
  speaksFor,
  tillOf,
} from '@/apps/korvel/services/sync/cloudSession';
import { openCloud, signInApart } from '@/platform/cloud/openCloud';
import { readStoredAuthSession, replaceStoredAuthSession } from '@/platform/cloud/storedAuthSession';
import { sha256Hex } from '@/platform/values/crypto';

// Staff with a quick PIN have no sign-in of their own. What they do goes to the cloud by that of the till.

export type TillStanding =
  | 'open'
  /** Nobody who manages roles has logged in on this device since it was set up. */
  | 'unconnected'
  /** The owner wants nothing more from this device. */
  | 'disconnected'
  /** Whoever works here may not any more. */
  | 'ended'
  /** They have another PIN by now than the one that let them in. */
  | 'old_pin';

const listeners = new Set<() => void>();

/** Told when the till has signed in: the client of the cloud tells only of whoever logs in themselves. */
export function onTillSignIn(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

async function employeeOf({ userId, businessId }: KorvelSession): Promise<string> {
  const { employees } = await loadEmployeeCache();
  const own = employees.find(
    (employee) => employee.businessId === businessId && isSelf({ userId }, employee),
  );
  return own?.id ?? userId;
}

interface Answer {
  hashedToken?: string;
  error?: string;
}

async function send(body: object): Promise<Answer> {
  const cloud = await openCloud();
  if (!cloud) throw new Error('Network request failed');
  const { data, error } = await cloud.functions.invoke('korvel-till', { body });
  if (!error) return data;
  const said = error.context instanceof Response ? await error.context.json().catch(() => null) : null;
  if (typeof said?.error !== 'string') throw error;
  return said;
}

/** Each sign-in leaves the till with another secret: a copy of the last one is worth nothing. Only under `inTurnOfTill`. */
async function ask(key: TillKey, session: KorvelSession): Promise<Answer> {
  const { id: tillId, secret, next = newTillSecret() } = key;
  if (!key.next) await changeTillKey(session, { next });
  const employeeId = await employeeOf(session);
  const nextHash = await sha256Hex(`${tillId}:${next}`);
  const answer = await send({ action: 'signIn', tillId, secret, employeeId, nextHash });
  const isMissed = answer.error === 'till_unknown' && key.next !== undefined;
  if (answer.hashedToken || isMissed) await changeTillKey(session, { secret: next, next: undefined });
  // The cloud took the last one, and its answer was lost.
  return isMissed ? ask({ ...key, secret: next, next: undefined }, session) : answer;
}

/** Whether the cloud lets somebody in again whom it had sent away: a till at which nobody works hears of nothing. */
export const isLetInAgain = (session: KorvelSession): Promise<boolean> =>
  inTurnOfTill(async () => {
    const key = await tillKeyOf(session);
    return Boolean(key && !key.isDisconnected && (await ask(key, session)).hashedToken);
  });

async function pinSaltOf(cloud: SupabaseClient, holder: string): Promise<string | null | undefined> {
  const { data } = await cloud
    .from('korvel_employees')
    .select('pin_salt')
    .eq('id', holder)
    .maybeSingle()
    .throwOnError();
  return data?.pin_salt;
}

/** A till at which nobody works does not hear that a PIN was changed, because others knew it, say. */
async function hasOldPin(cloud: SupabaseClient, session: KorvelSession): Promise<boolean> {
  const holder = await employeeOf(session);
  const typed = await lastPinSalt(holder);
  const salt = await pinSaltOf(cloud, holder);
  if (!typed || !salt || typed === salt) return false;
  // It may have been changed here, and the cloud has yet to hear of it.
  const own = { businessId: session.businessId ?? '', id: holder };
  return (await waitingStates('employees', [own])).size === 0;
}

/**
 * Whether this is the PIN that somebody was given on another device while nobody worked at this one: it has heard of none
 * since.
 */
export const isNewPin = (session: KorvelSession, pin: string): Promise<boolean> =>
  inTurnOfTill(async () => {
    const key = await tillKeyOf(session);
    const { hashedToken } = key && !key.isDisconnected ? await ask(key, session) : {};
    if (!hashedToken) return false;
    const cloud = await signInApart(hashedToken);
    const holder = await employeeOf(session);
    const salt = await pinSaltOf(cloud, holder);
    if (!salt) return false;
    const hash = await hashQuickPin(pin, salt);
    const lastSalt = await lastPinSalt(holder);
    const { data: answer } = await cloud.rpc('korvel_check_quick_pin', {
      p_holder: holder,
      p_pin_salt: salt,
      p_pin_hash: hash,
    });
    if (answer === 'right') await learnPinHash({ holder, salt, hash }, lastSalt);
    return answer === 'right';
  });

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
  const apart = await signInApart(hashedToken);
  const granted = (await apart.auth.getSession()).data.session;
  if (!granted) throw new Error('The cloud gave no sign-in.');
  if (await hasOldPin(apart, session)) {
    await forgetPinHash(await employeeOf(session));
    return 'old_pin';
  }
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
  const standing = await inTurnOfTill(() => signIn(session));
  if (standing === 'open') for (const listener of [...listeners]) listener();
  return standing;
}

/** What the cloud says of the till that is signed in here; undefined when it is none. */
export async function readTillStanding(session: KorvelSession): Promise<TillStanding | undefined> {
  const user = await signedInUser();
  const cloud = await openCloud();
  if (!user || !cloud || !tillOf(user)) return undefined;
  // The owner may be connecting it again in another tab.
  return inTurnOfTill(async () => {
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
  });
}

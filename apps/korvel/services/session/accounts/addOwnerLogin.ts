import { forgetKeptOwner, isPasswordlessOwner } from '@/apps/korvel/offline/session/keptOwnerAccounts';
import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { normalizeAuthError } from '@/apps/korvel/services/cloud/authErrors';
import { requireCloud } from '@/apps/korvel/services/cloud/requireCloud';
import { KORVEL_PRODUCTION_AUTH_CALLBACK } from '@/apps/korvel/services/session/cloudSignIn/authCallbacks';
import {
  type AuthUser,
  getCurrentAuthSession,
} from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { saveLocalPasswordVerifier } from '@/apps/korvel/services/session/login/offlinePassword';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { syncPendingPasswordlessOwnerWorkspace } from '@/apps/korvel/services/session/setup/passwordlessWorkspace';
import { renameWorker } from '@/apps/korvel/services/session/workplace';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import {
  listOwnerBusinesses,
  updateOwnerBusinessRecord,
} from '@/apps/korvel/services/workspace/ownerBusinesses';
import { fillText } from '@/platform/values/filledText';
import { withinTime } from '@/platform/values/withinTime';

const ANSWER_MS = 15_000;
const NO_ANSWER = 'The connection was lost before the email was saved.';

/** Nobody has refused anything: the cloud is down, busy or out of reach. */
const isUnanswered = ({ status }: { status?: number }) => !status || status >= 500;

const isTaken = (error: { code?: string }) =>
  error.code === 'email_exists' || error.code === 'user_already_exists';

async function changeUser(email: string, password: string): Promise<AuthUser> {
  const { auth } = await requireCloud();
  const options = { emailRedirectTo: KORVEL_PRODUCTION_AUTH_CALLBACK };
  const change = (login: { email: string; password?: string }) =>
    withinTime(auth.updateUser(login, options), ANSWER_MS, NO_ANSWER);
  let { data, error } = await change({ email, password });
  // The password came through the last time, and only the answer was lost.
  if (error?.code === 'same_password') ({ data, error } = await change({ email }));
  if (data.user) return data.user;
  if (!error) throw new Error(NO_ANSWER);
  if (isUnanswered(error)) throw new Error(NO_ANSWER);
  if (isTaken(error)) throw new UserActionError('Another account already uses this email.');
  throw normalizeAuthError(error);
}

/** A business without an e-mail opens for whoever holds the device. Once its owner has one, only they log in to it. */
export async function closeToOthers(ownerId: string, email: string): Promise<void> {
  const businesses = await listOwnerBusinesses();
  const open = businesses.filter(({ ownerUserId, ownerEmail }) => ownerUserId === ownerId && !ownerEmail);
  for (const { businessId } of open) {
    await updateOwnerBusinessRecord(businessId, { ownerEmail: email });
    await saveBusinessProfile({ businessId, ownerEmail: email });
  }
  if (open.length > 0) await forgetKeptOwner(ownerId);
}

/**
 * Gives an owner who started without an account an e-mail and a password, and with them the same businesses on every
 * device. False while the cloud waits for the e-mail to be confirmed.
 */
export async function addOwnerLogin(input: { email: string; password: string }): Promise<boolean> {
  // At a device that is lent out, anybody could take the business with an e-mail of their own.
  const { role } = await requireRight('roles.manage');
  if (!isOwnerHere(role)) throw new UserActionError('Only the owner can give the business an email.');
  const email = tidyEmail(input.email);
  // The owner has no cloud user before the first of their businesses is there.
  await withinTime(syncPendingPasswordlessOwnerWorkspace(), ANSWER_MS, NO_ANSWER);
  const owner = (await getCurrentAuthSession())?.user;
  if (!owner) throw new Error('The connection is needed once to add an email.');
  if (!isPasswordlessOwner(owner)) {
    throw new UserActionError(fillText('You already log in as {email}.', { email: owner.email ?? '' }));
  }
  const user = await changeUser(email, input.password);
  if (user.email !== email || !user.email_confirmed_at) return false;

  await saveLocalPasswordVerifier(email, input.password).catch(() => undefined);
  await closeToOthers(user.id, email);
  const session = await loadVerifiedKorvelSession();
  if (session?.userId === user.id) await renameWorker(session, { userId: user.id, email });
  return true;
}

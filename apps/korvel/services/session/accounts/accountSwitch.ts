import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { peekDeviceOnline } from '@/apps/korvel/services/cloud/connectivity';
import type { AuthUser } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import { leaveWorkplace } from '@/apps/korvel/services/session/workplace';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { getOpenPasswordlessWorkspace } from './passwordlessWorkspaces';

/** Thrown where accounts can't be switched without a network: whoever is signed in stays. */
export class SwitchNeedsNetworkError extends Error {
  override name = 'SwitchNeedsNetworkError';
}

interface Account {
  userId?: string;
  email: string;
}

const isSameAccount = (session: KorvelSession, next: Account): boolean =>
  session.userId === next.userId ||
  Boolean(next.email && session.email?.toLowerCase() === next.email.toLowerCase());

/** Says what there is to lose; nothing when whoever is signed in can be replaced without a word. */
async function describeSwitch(session: KorvelSession, account: Account): Promise<string | undefined> {
  const { email, role } = session;
  const next = account.email || 'another account';
  if (email) {
    return fillText(
      'This device is signed in as {email} ({role}). Continuing will log that account out before signing in as {next}.',
      { email, role: ROLE_LABELS[role], next },
    );
  }
  const open = await getOpenPasswordlessWorkspace().catch(() => null);
  if (open) {
    return fillText(
      '{business} is open on this device without an email. Continuing will close it before signing in as {next}. You can open it again from the login page of this device.',
      { business: open.businessName, next },
    );
  }
  if (!account.userId) return undefined;
  // Nobody has typed a password for this one: any page can hold a link that signs in.
  return fillText(
    'This device is signed in ({role}). Continuing will log that account out before signing in as {next}.',
    { role: ROLE_LABELS[role], next },
  );
}

/** Whether another account may take this device over. Whoever is signed in is then signed out. */
export async function confirmDeviceSwitchIfNeeded(next: Account): Promise<boolean> {
  const session = await loadVerifiedKorvelSession().catch(() => null);
  const message = session && !isSameAccount(session, next) && (await describeSwitch(session, next));
  if (!session || !message) return true;
  // Without a network only whoever works here can log in: their logout would leave the shop without a till.
  if (peekDeviceOnline() === false) throw new SwitchNeedsNetworkError();
  const agreed = await confirm({
    title: 'Switch account on this device?',
    message,
    confirmLabel: 'Log out & continue',
    destructive: true,
  });
  if (!agreed) return false;

  await leaveWorkplace();
  const { email, firstName: name, role, businessId, branchId } = session;
  const replacement = next.email || 'another account';
  await loginActivityService
    .record({
      email,
      name,
      role,
      businessId,
      branchId,
      status: 'logout',
      message: `Logged out on this device to switch to ${replacement}.`,
    })
    .catch(() => undefined);
  return true;
}

/** The same question for somebody whom Google or a link has signed in already. */
export const mayTakeDeviceOver = ({ id, email = '' }: AuthUser): Promise<boolean> =>
  confirmDeviceSwitchIfNeeded({ userId: id, email });

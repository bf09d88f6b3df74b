import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { getCurrentAuthSession } from '@/apps/korvel/services/session/cloudSignIn/cloudAuthService';
import {
  bootstrapOwnerAccount,
  clearPendingOwnerSignup,
  loadPendingOwnerSignup,
  type PendingOwnerSignup,
  savePendingOwnerSignup,
} from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';
import { firstNameOf } from '@/platform/values/peopleNames';
import { saveSignupSettings } from './signupSettings';

export interface ProvisioningStep {
  id: 'auth' | 'business' | 'branch' | 'profile' | 'ready';
  label: string;
  status: 'pending' | 'active' | 'done' | 'error';
}

export const FIRST_STEPS: readonly ProvisioningStep[] = [
  { id: 'auth', label: 'Google account verified', status: 'done' },
  { id: 'business', label: 'Creating your business...', status: 'pending' },
  { id: 'branch', label: 'Setting up your branch...', status: 'pending' },
  { id: 'profile', label: 'Adding your owner profile...', status: 'pending' },
  { id: 'ready', label: 'Preparing your workspace...', status: 'pending' },
];

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** The ids of the workspace, kept with the sign-up so that a broken-off attempt makes no second one. */
async function workspaceIdsOf(signup: PendingOwnerSignup) {
  if (signup.workspaceIds) return signup.workspaceIds;
  const workspaceIds = { businessId: newUuid(), branchId: newUuid(), userId: newUuid() };
  await savePendingOwnerSignup({ ...signup, workspaceIds });
  return workspaceIds;
}

/**
 * Makes the workspace of an owner who is back from Google's page, and tells each step of it. The answer is false
 * when nobody had begun a sign-up; a page that was left stops it at the next step.
 */
export async function provisionOwnerWorkspace(
  tell: (step: ProvisioningStep) => void,
  wasLeft: () => boolean,
): Promise<boolean> {
  const signup = await loadPendingOwnerSignup();
  if (!signup) return false;
  const user = (await getCurrentAuthSession())?.user;
  if (!user) throw new UserActionError('Google login must finish before creating your business.');
  if (signup.email && user.email && signup.email.toLowerCase() !== user.email.toLowerCase()) {
    throw new UserActionError(
      'This setup was started for a different Google email. Go back and use the same owner account.',
    );
  }

  const businessVertical = normalizeBusinessVertical(signup.businessType);
  const { foodServicePaymentFlow } = signup;
  tell({ id: 'business', label: 'Creating your business...', status: 'active' });
  const ids = await workspaceIdsOf(signup);
  const created = await bootstrapOwnerAccount({
    businessName: signup.businessName,
    branchName: signup.branchName,
    currency: signup.currency,
    timezone: signup.timezone,
    fullName: signup.ownerName,
    businessVertical,
    verticalSettings: foodServicePaymentFlow && { foodServicePaymentFlow },
    ...ids,
  });
  if (wasLeft()) return true;
  tell({ id: 'business', label: created.created ? 'Business created' : 'Business loaded', status: 'done' });

  // The cloud has made these with the business. The pauses let the owner read what they have got.
  tell({ id: 'branch', label: 'Setting up your branch...', status: 'active' });
  await pause(350);
  if (wasLeft()) return true;
  tell({ id: 'branch', label: 'Branch ready', status: 'done' });
  tell({ id: 'profile', label: 'Adding your owner profile...', status: 'active' });
  await pause(350);
  if (wasLeft()) return true;
  tell({ id: 'profile', label: 'Owner profile ready', status: 'done' });

  tell({ id: 'ready', label: 'Preparing your workspace...', status: 'active' });
  const session: KorvelSession = {
    userId: user.id,
    email: user.email || signup.email,
    firstName: firstNameOf(signup.ownerName),
    businessId: created.businessId ?? ids.businessId,
    branchId: created.branchId ?? ids.branchId,
    role: 'owner',
    businessVertical,
    businessName: signup.businessName,
    branchName: signup.branchName,
  };
  await enterWorkplace(session);
  // An earlier attempt may have made it, and lost the answer.
  const isNew = created.created || session.businessId === ids.businessId;
  if (isNew) await saveSignupSettings(signup, session).catch(() => {});
  await clearPendingOwnerSignup();
  if (wasLeft()) return true;
  tell({ id: 'ready', label: 'Workspace ready', status: 'done' });
  return true;
}

import { mayTakeDeviceOver } from '@/apps/korvel/services/session/accounts/accountSwitch';
import {
  signInWithGoogleNative,
  signInWithGoogleWeb,
} from '@/apps/korvel/services/session/cloudSignIn/googleSignIn';
import { savePendingOwnerSignup } from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import { requireOwnerView } from '@/apps/korvel/services/session/rights/ownersDeeds';
import { webPage } from '@/platform/page/webPage';
import type { OwnerWorkspaceInput } from './ownerWorkspaceRecords';

/**
 * Keeps the details and sends the owner to Google. A browser leaves the app for that; on a phone the owner is
 * signed in when this ends. Either way the workspace is made on the provisioning page.
 */
export async function signUpOwnerWithGoogle(input: OwnerWorkspaceInput, email: string): Promise<void> {
  await requireOwnerView();
  await savePendingOwnerSignup({
    email: email || undefined,
    ownerName: input.ownerName,
    businessName: input.businessName,
    businessType: input.businessType,
    branchName: input.branchName,
    currency: input.currency,
    timezone: input.timezone,
    country: input.country,
    address: input.location || undefined,
    foodServicePaymentFlow: input.verticalSettings?.foodServicePaymentFlow,
  });
  if (webPage) await signInWithGoogleWeb({ loginHint: email });
  else await signInWithGoogleNative(mayTakeDeviceOver);
}

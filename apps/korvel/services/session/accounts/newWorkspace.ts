import { isBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { leaveWorkplace } from '@/apps/korvel/services/session/workplace';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { getOpenPasswordlessWorkspace } from './passwordlessWorkspaces';

/** Leaves whatever is open here. Answers the page on which the next business is set up; null to stay. */
export async function leaveForNewWorkspace(expectedVertical?: string): Promise<string | null> {
  const open = await getOpenPasswordlessWorkspace().catch(() => null);
  const agreed =
    !open ||
    (await confirm({
      title: 'Set up another business?',
      message: fillText(
        '{business} will be closed. You can open it again from the login page of this device.',
        { business: open.businessName },
      ),
      confirmLabel: 'Close & continue',
    }));
  if (!agreed) return null;
  await leaveWorkplace();
  return isBusinessVertical(expectedVertical)
    ? `/korvel/onboarding?vertical=${encodeURIComponent(expectedVertical)}`
    : '/korvel/onboarding';
}

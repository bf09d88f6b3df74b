import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { settingsOf } from '@/apps/korvel/services/customers/creditBook';
import {
  canReach,
  type Debtor,
  type ReminderChannel,
  reminderLink,
} from '@/apps/korvel/services/customers/utangMessages';
import { notify } from '@/platform/device/dialogs';
import { openLink } from '@/platform/page/links';

const MISSING = {
  text: ['Phone number needed', "Add the customer's phone number before sending an utang reminder."],
  email: ['Email needed', "Add the customer's email address before sending an utang statement."],
} as const;

/** Hands a reminder to the phone's own app, where it can still be changed before it is sent. */
export function useReminder(branch: BranchScope) {
  const { businessName } = useBusinessWorkspace();
  /** False where no app has taken it. */
  async function remind(account: Debtor, channel: ReminderChannel): Promise<boolean> {
    if (!canReach(account, channel)) {
      const [title, message] = MISSING[channel];
      await notify(title, message);
      return false;
    }
    const settings = await settingsOf(branch);
    if (await openLink(reminderLink(account, channel, settings, businessName))) return true;
    await notify('No app on this device sends such messages.');
    return false;
  }
  return { remind };
}

import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { Selection } from '@/apps/korvel/components/lists/useSelection';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { nextReminder, type ReminderChannel } from '@/apps/korvel/services/customers/utangMessages';
import { notify } from '@/platform/device/dialogs';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { useReminder } from './useReminder';

const NOBODY = {
  text: 'None of the selected customers has a phone number.',
  email: 'None of the selected customers has an email address.',
} as const;

/** Goes through the selected customers, one message a tap: each is seen before it is sent. */
export function ReminderActions({ branch, selection }: { branch: BranchScope; selection: Selection }) {
  const { remind } = useReminder(branch);
  const { action, act } = useAction<ReminderChannel>(sayFailure('The reminder was not opened'));
  const start = (channel: ReminderChannel) =>
    act(channel, async () => {
      const { businessId, branchId } = branch;
      const chosen = await creditService.listAccounts(businessId, branchId, [...selection.ids]);
      const { next, left, skipped } = nextReminder(chosen, channel);
      if (!next) return notify('No eligible customers', NOBODY[channel]);
      if (!(await remind(next, channel))) return;
      selection.toggle(next.id);
      if (left === 0 && skipped === 0) return;
      await notify(
        'Reminder queue ready',
        joinSentences([
          fillText("{name}'s personalized reminder opened.", { name: next.customerName }),
          fillText(
            left === 1
              ? '{count} eligible reminder remains selected.'
              : '{count} eligible reminders remain selected.',
            { count: left },
          ),
          skipped > 0
            ? fillText(
                skipped === 1 ? '{count} missing contact skipped.' : '{count} missing contacts skipped.',
                { count: skipped },
              )
            : undefined,
          'Return and tap again for the next customer.',
        ]),
      );
    });
  return (
    <>
      <KitButton
        compact
        tone="secondary"
        label="Email Utang"
        busy={action === 'email'}
        onPress={() => start('email')}
      />
      <KitButton compact label="Text Utang" busy={action === 'text'} onPress={() => start('text')} />
    </>
  );
}

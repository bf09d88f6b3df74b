import { type CustomerInput, customerService } from '@/apps/korvel/services/customers/customerService';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { showDialog } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';

/**
 * Somebody on file may have the number of whoever is typed in, and another name. People say whether it is them, before anything is
 * written down for the wrong one.
 */
export async function askWhoseNumber(
  typed: CustomerInput,
): Promise<{ customerId?: string; isSomebodyElse?: true }> {
  const other = await customerService.findByContact(typed);
  if (!other) return {};
  const isSame = await showDialog<boolean | undefined>({
    title: fillText('Is it {name}, who has this number or e-mail?', { name: other.customerName }),
    message: 'A child may have its mother’s number.',
    choices: [
      { label: 'Yes, the same person', value: true },
      { label: 'No, somebody else', value: false },
      { label: 'Cancel', value: undefined, style: 'cancel' },
    ],
    dismissValue: undefined,
  });
  // Back to what was typed.
  if (isSame === undefined) throw new WrongFields({});
  return isSame ? { customerId: other.id } : { isSomebodyElse: true };
}

import type { CreditAccount, CreditSettings } from '@/apps/korvel/offline/customers/types';
import { dayText } from '@/platform/values/businessDate';
import { formatAmount } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';

// The words with which a customer is reminded. The phone's own apps send them: nothing leaves by itself.

export type ReminderChannel = 'text' | 'email';

/** Somebody who is reminded. */
export type Debtor = Pick<
  CreditAccount,
  'id' | 'customerName' | 'customerPhone' | 'customerEmail' | 'balance' | 'dueDate'
>;

/** The values that a message can hold, written like this and nothing else. */
export const PLACEHOLDERS = '{{customer_name}} {{store_name}} {{amount}} {{due_date}}';

/** What a reminder says: as the owner has written it, and until then in the language that the shop reads. */
export const remindersOf = (settings: CreditSettings) => ({
  sms: sayOnPaper(settings.smsReminderTemplate),
  subject: sayOnPaper(settings.emailReminderSubject),
  email: sayOnPaper(settings.emailReminderTemplate),
});

export function renderUtangTemplate(
  template: string,
  { customerName, balance, dueDate }: Debtor,
  businessName: string,
): string {
  const values: Readonly<Record<string, string>> = {
    '{{customer_name}}': customerName,
    '{{store_name}}': businessName.trim() || 'Korvel',
    '{{amount}}': `₱ ${formatAmount(balance)}`,
    '{{due_date}}': sayOnPaper(dueDate ? dayText(dueDate) : 'No due date set'),
    // Their own page shows more than a debt: whoever sends it decides to whom.
    '{{payment_link}}': '',
  };
  return template
    .replace(/\{\{\w+\}\}/g, (name) => values[name] ?? name)
    .replace(/[ \t]+\n/g, '\n')
    .replace(/ {2,}/g, ' ')
    .trim();
}

export const canReach = ({ customerPhone, customerEmail }: Debtor, channel: ReminderChannel): boolean =>
  Boolean((channel === 'text' ? customerPhone : customerEmail)?.trim());

/** Opens the phone's own app with the message in it. */
export function reminderLink(
  account: Debtor,
  channel: ReminderChannel,
  settings: CreditSettings,
  businessName: string,
): string {
  const { sms, subject, email } = remindersOf(settings);
  const fill = (template: string) => encodeURIComponent(renderUtangTemplate(template, account, businessName));
  if (channel === 'text') {
    const number = (account.customerPhone ?? '').replace(/[^\d+]/g, '');
    return `sms:${number}?body=${fill(sms)}`;
  }
  const address = encodeURIComponent(account.customerEmail ?? '');
  return `mailto:${address}?subject=${fill(subject)}&body=${fill(email)}`;
}

/** One tap, one customer: whom this one is for, and who is left. */
export function nextReminder(selected: readonly Debtor[], channel: ReminderChannel) {
  const owing = selected.filter(({ balance }) => balance > 0);
  const [next, ...left] = owing.filter((account) => canReach(account, channel));
  return { next, left: left.length, skipped: owing.filter((account) => !canReach(account, channel)).length };
}

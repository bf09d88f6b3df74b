import type { CreditAccount, CreditSettings } from '@/apps/korvel/offline/customers/types';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { businessDateIn, daysFrom, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';

export const DEFAULT_CREDIT_SETTINGS: Readonly<CreditSettings> = {
  defaultCreditLimit: 500,
  creditTermDays: 30,
  allowPartialPayments: true,
  lateFeePercent: 0,
  smsReminderTemplate:
    'Hello {{customer_name}}, this is {{store_name}}. Your Utang balance is {{amount}}, due {{due_date}}. {{payment_link}} Thank you.',
  emailReminderSubject: 'Utang reminder from {{store_name}}',
  emailReminderTemplate: [
    'Hello {{customer_name}},',
    'This is a reminder from {{store_name}} that your Utang balance is {{amount}} and is due on {{due_date}}.',
    '{{payment_link}}',
    'Please contact us if you have already paid. Thank you.',
  ].join('\n\n'),
};

const CALENDAR_DATE = /^\d{4}-\d{2}-\d{2}$/;

export const isCalendarDate = (text: string | undefined): text is string => CALENDAR_DATE.test(text ?? '');

export const dueAfter = ({ creditTermDays }: Pick<CreditSettings, 'creditTermDays'>): string =>
  businessDateIn(creditTermDays);

/** Answers the amount in whole centavos. */
export function amountOf(amount: number, problem: string): number {
  const rounded = roundMoney(amount);
  if (!(Number.isFinite(rounded) && rounded > 0)) throw new UserActionError(problem);
  return rounded;
}

type Standing = Pick<CreditAccount, 'creditLimit' | 'balance'>;

/** The debt and limit of somebody who may never have bought on utang. */
export interface DebtStanding extends Standing {
  isKnown: boolean;
  /** The limit of a new customer is open: whoever sells sets it by the sale. */
  isOpen?: boolean;
}

/** Why a customer may not owe that much more. */
const overLimit = ({ creditLimit, balance }: Standing, amount: number): string | undefined =>
  balance + amount <= creditLimit + 0.001
    ? undefined
    : fillText('Credit limit exceeded. Limit: {limit}, current balance: {balance}.', {
        limit: formatPeso(creditLimit),
        balance: formatPeso(balance),
      });

/** The same at the till, where a first sale may set the limit. */
export const overLimitAtTill = (standing: DebtStanding, amount: number): string | undefined =>
  standing.isOpen && !standing.isKnown ? undefined : overLimit(standing, amount);

export function requireWithinLimit(standing: Standing, amount: number): void {
  const problem = overLimit(standing, amount);
  if (problem) throw new UserActionError(problem);
}

export function requirePayable(balance: number, amount: number): void {
  if (balance <= 0) throw new UserActionError('This credit account has no outstanding balance.');
  if (amount <= balance + 0.001) return;
  throw new UserActionError(
    fillText('Payment exceeds outstanding balance of {balance}.', { balance: formatPeso(balance) }),
  );
}

export type DueStatus =
  | { key: 'none' | 'current' | 'overpaid' }
  /** Days since or until the due date. */
  | { key: 'overdue' | 'soon'; days: number };

export const SOON_DAYS = 7;

export function dueStatusOf(
  { balance, dueDate }: Pick<CreditAccount, 'balance' | 'dueDate'>,
  today = philippineBusinessDate(),
): DueStatus {
  if (balance === 0) return { key: 'none' };
  if (balance < 0) return { key: 'overpaid' };
  if (!dueDate) return { key: 'current' };
  const days = daysFrom(today, dueDate);
  if (days < 0) return { key: 'overdue', days: -days };
  return days <= SOON_DAYS ? { key: 'soon', days } : { key: 'current' };
}

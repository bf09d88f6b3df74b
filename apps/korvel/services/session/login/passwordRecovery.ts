import { type FormErrors, sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';

const CODE_LENGTH = 6;
const SHORTEST_PASSWORD = 8;

/** Keeps the digits of a code that was typed or pasted. */
export const keepCodeDigits = (text: string): string => text.replace(/\D/g, '').slice(0, CODE_LENGTH);

export interface CodeEntry {
  code: string;
  password: string;
  confirmation: string;
}

/** Says what keeps a new password from being sent with its code. */
export const checkCodeEntry = ({ code, password, confirmation }: CodeEntry): FormErrors<CodeEntry> => ({
  code: code.trim().length < CODE_LENGTH ? 'Enter the 6-digit code from the reset email.' : undefined,
  password: password.length < SHORTEST_PASSWORD ? 'Choose a password with at least 8 characters.' : undefined,
  confirmation: password === confirmation ? undefined : 'Passwords do not match.',
});

/** The words of the cloud; those of a call that did not get through mean nothing to a person. */
function wordsOf(failure: unknown): string {
  const name = failure instanceof Error ? failure.name : '';
  if (name === 'FunctionsFetchError') return 'Korvel could not reach the online service right now.';
  return failure && !/^Functions\w+Error$/.test(name) ? sanitizeError(failure).trim() : '';
}

export function describeRequestFailure(failure: unknown): string {
  return wordsOf(failure) || 'The recovery email could not be sent. Please try again.';
}

export function describeCodeFailure(failure: unknown): string {
  const words = wordsOf(failure);
  if (/expired|invalid/i.test(words)) {
    return 'That code is invalid or has expired. Tap "Send a new code" and use the code from the newest email.';
  }
  return words || 'Password reset failed. Please try again.';
}

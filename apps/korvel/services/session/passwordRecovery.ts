import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';

const CODE_LENGTH = 6;
const SHORTEST_PASSWORD = 8;

export const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** Of a code that was typed or pasted. */
export const keepCodeDigits = (text: string): string => text.replace(/\D/g, '').slice(0, CODE_LENGTH);

/** What keeps a new password from being sent with its code. */
export function findCodeProblem(entry: {
  code: string;
  password: string;
  confirmation: string;
}): string | undefined {
  if (entry.code.trim().length < CODE_LENGTH) return 'Enter the 6-digit code from the reset email.';
  if (entry.password.length < SHORTEST_PASSWORD) return 'Choose a password with at least 8 characters.';
  if (entry.password !== entry.confirmation) return 'Passwords do not match.';
  return undefined;
}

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

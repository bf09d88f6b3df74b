/*
 * Builds the sign-in errors with their status, code and message, so that callers answer the same
 * case in the same words.
 */
import { HttpError } from '@/cloud/http';

export const authError = (status: number, code: string, message: string) =>
  new HttpError(status, { code, message });

export const invalidLogin = () => authError(400, 'invalid_credentials', 'Invalid login credentials');
export const userNotFound = () => authError(404, 'user_not_found', 'User not found');
export const expiredCode = () => authError(403, 'otp_expired', 'Token has expired or is invalid');

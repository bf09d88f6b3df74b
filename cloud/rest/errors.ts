import { HttpError } from '@/cloud/http';
import type { ApiRole } from '@/cloud/tokens';

export const apiError = (
  status: number,
  code: string,
  message: string,
  details: string | null = null,
  hint: string | null = null,
) => new HttpError(status, { code, details, hint, message });

interface DatabaseError extends Error {
  code: string;
  detail?: string;
  hint?: string;
}

export const isDatabaseError = (error: unknown): error is DatabaseError =>
  error instanceof Error && 'code' in error && typeof error.code === 'string' && error.code.length === 5;

const STATUS_BY_CODE: ReadonlyArray<readonly [RegExp, number]> = [
  [/^PT\d{3}$/, 0],
  [/^23503$|^23505$/, 409],
  [/^25006$/, 405],
  [/^42883$|^42P01$/, 404],
  [/^42P17$/, 500],
  [/^08|^53/, 503],
  [/^0L|^0P|^28/, 403],
  [/^P0001$/, 400],
  [/^(09|25|2D|38|39|3B|40|54|55|57|58|F0|HV|P0|XX)/, 500],
];

/** A failed statement as the hosted API reports it. */
export function databaseRefusal(error: DatabaseError, role: ApiRole): HttpError {
  let status = STATUS_BY_CODE.find(([pattern]) => pattern.test(error.code))?.[1] ?? 400;
  if (status === 0) status = Number(error.code.slice(2));
  if (error.code === '42501') status = role === 'anon' ? 401 : 403;
  return apiError(status, error.code, error.message, error.detail ?? null, error.hint ?? null);
}

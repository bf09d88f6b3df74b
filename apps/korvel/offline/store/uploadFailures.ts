interface CloudFailure {
  message?: unknown;
  details?: unknown;
  code?: unknown;
}

const asFailure = (error: unknown): CloudFailure | null =>
  typeof error === 'object' && error !== null ? error : null;

export function failureCode(error: unknown): string | undefined {
  const code = asFailure(error)?.code;
  return typeof code === 'string' && code !== '' ? code : undefined;
}

/** What a failed upload says about itself, in one line. */
export function describeFailure(error: unknown, otherwise: string): string {
  const failure = asFailure(error);
  if (!failure) return String(error ?? '') || otherwise;
  const parts = [failure.message, failure.details, failure.code].filter(Boolean);
  return parts.join(' · ') || otherwise;
}

/** PostgreSQL's codes for a row that cannot be stored or may not be, and HTTP's for a request that is too large. */
const ENTRY_CODES = /^(22|23|42501|P0|413)/;

/** True when the cloud refused what was sent, and was not just busy. */
export const isEntryRefusal = (error: unknown): boolean => ENTRY_CODES.test(failureCode(error) ?? '');

/** The cloud client's refusal of a request as an error that keeps its code. Without any status nobody was reached. */
export function refusalOf(error: { message: string; code?: string }, status: number): Error {
  if (status === 0) return new Error('Network request failed', { cause: error });
  return Object.assign(new Error(error.message), { code: error.code || String(status) });
}

const LOST_CONNECTION =
  /failed to fetch|fetch failed|load failed|network ?error|network request failed|timed? ?out|aborted/i;

/** True when nothing was refused: the cloud was not reached at all. */
export const isConnectionLost = (error: unknown): boolean =>
  failureCode(error) === undefined && LOST_CONNECTION.test(describeFailure(error, ''));

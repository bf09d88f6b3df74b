import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

export class AuthNotConfiguredError extends UserActionError {
  override name = 'AuthNotConfiguredError';
  readonly code = 'auth_not_configured';
  constructor() {
    super('Online login is not configured on this device.');
  }
}

export class InvalidLoginError extends UserActionError {
  override name = 'InvalidLoginError';
  readonly code = 'invalid_login';
  constructor() {
    super('Email or password is incorrect.');
  }
}

/** This device holds nothing that a password could be compared with: no browser does that came over plain http. */
export class PasswordNotCheckableError extends UserActionError {
  override name = 'PasswordNotCheckableError';
  constructor() {
    super('This device cannot check a password without the internet.');
  }
}

export class EmailVerificationPendingError extends UserActionError {
  override name = 'EmailVerificationPendingError';
  readonly code = 'email_verification_pending';
  constructor() {
    super('Email verification is pending.');
  }
}

export class AuthSessionExpiredError extends UserActionError {
  override name = 'AuthSessionExpiredError';
  readonly code = 'auth_session_expired';
  constructor() {
    super('Your login session has expired.');
  }
}

export class GoogleProviderDisabledError extends UserActionError {
  override name = 'GoogleProviderDisabledError';
  readonly code = 'google_provider_disabled';
  constructor() {
    super('Google sign-in is not enabled for this project yet.');
  }
}

export class GoogleCancelledError extends Error {
  override name = 'GoogleCancelledError';
  constructor() {
    super('Google sign-in was cancelled.');
  }
}

export class UsedLinkError extends UserActionError {
  override name = 'UsedLinkError';
  constructor() {
    super('This link has expired or was used before. Ask for a new one, or log in.');
  }
}

/** Only the browser or app that asked for a code can use it: a link in an e-mail often opens elsewhere. */
export class SignInBegunElsewhereError extends Error {
  override name = 'SignInBegunElsewhereError';
}

/** Thrown to end somebody else's sign-in: this device stays with the account that was signed in. */
export class SignInDeclinedError extends UserActionError {
  override name = 'SignInDeclinedError';
  constructor() {
    super('This device stays with the account that was signed in.');
  }
}

function textOf(error: unknown): string {
  return (error instanceof Error ? error.message : String(error)).toLowerCase();
}

/** The cloud says it in words of its own. A failure that has none of these is handed on as it came. */
export function normalizeAuthError(error: unknown): unknown {
  const text = textOf(error);
  const says = (...parts: string[]) => parts.some((part) => text.includes(part));
  if (says('refresh token', 'jwt expired', 'invalid token') || (says('session') && says('expired'))) {
    return new AuthSessionExpiredError();
  }
  if (says('not confirmed', 'verify')) return new EmailVerificationPendingError();
  if (says('invalid login', 'email or password', 'credentials')) return new InvalidLoginError();
  return error;
}

const networkWords = [
  'failed to fetch',
  'network request failed',
  'networkerror',
  'load failed',
  'offline',
  'timeout',
  'econn',
  'dns',
];

export function isLikelyNetworkAuthError(error: unknown): boolean {
  const text = textOf(error);
  return networkWords.some((word) => text.includes(word));
}

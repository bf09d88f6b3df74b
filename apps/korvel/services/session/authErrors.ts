/**
 * Gives the ways in which a login can fail a class of their own, so that callers can tell them
 * apart by class, name or the fixed code instead of by message. The constructors take nothing, so
 * the wording stays the same wherever one is thrown. Without the overridden name they would report
 * themselves as "Error".
 */
export class AuthNotConfiguredError extends Error {
  override name = 'AuthNotConfiguredError';
  readonly code = 'auth_not_configured';
  constructor() {
    super('Online login is not configured on this device.');
  }
}

export class InvalidLoginError extends Error {
  override name = 'InvalidLoginError';
  readonly code = 'invalid_login';
  constructor() {
    super('Email or password is incorrect.');
  }
}

export class EmailVerificationPendingError extends Error {
  override name = 'EmailVerificationPendingError';
  readonly code = 'email_verification_pending';
  constructor() {
    super('Email verification is pending.');
  }
}

export class AuthSessionExpiredError extends Error {
  override name = 'AuthSessionExpiredError';
  readonly code = 'auth_session_expired';
  constructor() {
    super('Your login session has expired.');
  }
}

export class GoogleProviderDisabledError extends Error {
  override name = 'GoogleProviderDisabledError';
  readonly code = 'google_provider_disabled';
  constructor() {
    super('Google sign-in is not enabled for this project yet.');
  }
}

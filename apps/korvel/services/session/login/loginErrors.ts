import {
  AuthNotConfiguredError,
  AuthSessionExpiredError,
  EmailVerificationPendingError,
  InvalidLoginError,
  PasswordNotCheckableError,
} from '@/apps/korvel/services/cloud/authErrors';
import { SwitchNeedsNetworkError } from '@/apps/korvel/services/session/accounts/accountSwitch';
import {
  KorvelAuthBlockedError,
  KorvelLoginAccessError,
  type LoginAccessReason,
} from '@/apps/korvel/services/session/accounts/localAccounts';
import { WorkspaceContextMismatchError } from '@/apps/korvel/services/session/accounts/workspaceReconnect';
import {
  createErrorReferenceId,
  safeStack,
  sanitizeError,
  type UserFacingError,
} from '@/apps/korvel/services/support/userFacingErrors';

const INCORRECT = 'Incorrect email or password.';

const forUser = (title: string, message: string, recommendedAction: string): UserFacingError => ({
  kind: 'USER_ACTION_NEEDED',
  title,
  message,
  recommendedAction,
});

function systemIssue(
  failure: unknown,
  texts: Pick<UserFacingError, 'title' | 'message' | 'recommendedAction'>,
): UserFacingError {
  return {
    ...texts,
    kind: 'SYSTEM_ISSUE',
    technicalDetails: safeStack(failure) ?? sanitizeError(failure),
    errorReferenceId: createErrorReferenceId('LOGIN'),
  };
}

const incorrectLogin = () => forUser(INCORRECT, INCORRECT, 'Check the email and password, then try again.');

function describeAccess(reason: LoginAccessReason): UserFacingError {
  switch (reason) {
    case 'no_business':
      return forUser(
        'No business assigned.',
        'This account is valid, but it is not assigned to a Zandoro workspace yet.',
        'Ask the owner to assign this account to a business.',
      );
    case 'no_branch':
      return forUser(
        'No branch assigned.',
        'This account is valid, but it is not assigned to a branch yet.',
        'Ask the owner to assign this account to at least one branch.',
      );
    case 'local_owner_not_found':
      return forUser(
        'Offline login not available.',
        'Offline login only works after a successful login on this device. Connect to the internet to sign in the first time.',
        'Connect to the internet, then log in with your email and password.',
      );
    default:
      return incorrectLogin();
  }
}

/** Says what the login page tells about a login that failed. */
export function mapLoginError(failure: unknown): UserFacingError {
  if (failure instanceof AuthNotConfiguredError || /not configured/i.test(sanitizeError(failure))) {
    return systemIssue(failure, {
      title: 'Online login is not set up on this device.',
      message: 'Online email/password login is not connected on this device.',
      recommendedAction: 'Ask the administrator to connect production auth before staff sign in.',
    });
  }
  if (failure instanceof EmailVerificationPendingError) {
    return forUser(
      'Verify your email first.',
      'This account still needs email verification before it can open Zandoro.',
      'Open the verification email, or tap Verify email to request another message.',
    );
  }
  if (failure instanceof InvalidLoginError) return incorrectLogin();
  if (failure instanceof AuthSessionExpiredError) {
    return forUser(
      'Session expired.',
      'Your login session expired. Please sign in again.',
      'Enter your email and password to reopen Zandoro.',
    );
  }
  if (failure instanceof KorvelAuthBlockedError) {
    const contact = 'Contact the owner or administrator to restore access.';
    return failure.status === 'suspended'
      ? forUser('Account suspended.', 'This account is suspended and cannot sign in right now.', contact)
      : forUser('Account terminated.', 'This account has been terminated and cannot sign in.', contact);
  }
  if (failure instanceof WorkspaceContextMismatchError) {
    return forUser(
      'This account is not linked to this workspace.',
      'The login may belong to another Zandoro module, but it cannot replace or open this workspace.',
      'Use an account that is assigned to this exact workspace, or continue using its offline data.',
    );
  }
  if (failure instanceof PasswordNotCheckableError) {
    return forUser(
      'Connect to the internet to log in.',
      'This device cannot check a password without the internet.',
      'Connect to the internet, then log in with your email and password.',
    );
  }
  if (failure instanceof SwitchNeedsNetworkError) return describeAccess('local_owner_not_found');
  if (failure instanceof KorvelLoginAccessError) return describeAccess(failure.reason);
  return systemIssue(failure, {
    title: 'Login could not finish.',
    message: 'Zandoro could not finish login because of a system issue.',
    recommendedAction: 'Try again. If it still happens, report the issue so it can be reviewed.',
  });
}

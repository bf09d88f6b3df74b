import type { KorvelSession } from '@/apps/korvel/offline/session/types';

export interface BlockedAccess {
  status: 'blocked';
  route: string;
  session: KorvelSession;
  title: string;
  message: string;
  actionLabel?: string;
  /** In place of a label: the name of the page that the button opens. */
  actionPage?: string;
  /** The page to which the card's button leads; without one, to the login. */
  actionRoute?: string;
  /** "retry" makes the button check again; "own_account" adds one that lets them log in. */
  recovery?: 'retry' | 'own_account';
}

/** Whether one route may be shown. The route is a cleaned one. */
export type AccessDecision =
  | { status: 'idle' | 'no_session'; route: string; session?: undefined }
  | { status: 'loading'; route: string; session?: KorvelSession }
  | { status: 'allowed'; route: string; session: KorvelSession }
  | BlockedAccess;

const PAY_PAGES: readonly string[] = ['/korvel/payroll', '/korvel/employees'];

export type Refusal = Omit<BlockedAccess, 'status' | 'route' | 'session'>;

export const roleDisabled: Refusal = {
  title: 'Role disabled',
  message: 'This role is currently inactive for this business. Ask the Owner to enable it in Role Access.',
};

export const notPermitted: Refusal = {
  title: 'Access not available',
  message: 'Your role permissions do not include this Korvel screen.',
};

/**
 * Refuses a page to somebody who entered with a PIN: they are shown neither wages nor what only an account of
 * one's own may change.
 */
export const needsOwnAccount = (route: string): Refusal => ({
  title: PAY_PAGES.includes(route)
    ? 'Log in with your own account to see pay'
    : 'Log in with your own account to open this page',
  message: 'A PIN opens what is needed at the counter.',
  recovery: 'own_account',
});

export type WayOut = Pick<Refusal, 'actionLabel' | 'actionPage' | 'actionRoute'>;

/** The way out for an owner who looks at the device as somebody else does. */
export const toOtherViews: WayOut = {
  actionLabel: 'Switch workspace',
  actionRoute: '/korvel/select-role',
};

/** The login page, without going on as whoever is signed in. */
export const toLoginForm: WayOut = { actionRoute: '/korvel/login?skipRestore=1' };

/**
 * The way out for a device that is paired to one seat: the app's start knows the screen that is meant for it.
 */
export const toDeviceScreen: WayOut = { actionLabel: 'Open Korvel', actionRoute: '/korvel' };

/**
 * Refuses to sell in a closed branch. Its pay, its bills and its cash stay open: whatever is still owed there
 * can be settled.
 */
export const branchIsClosed: Refusal = {
  title: 'This branch is closed',
  message: 'Nothing more is sold here. What was sold before still arrives, and its cash can be handed over.',
  actionLabel: 'Switch workspace',
  actionRoute: '/korvel/select-business',
};

export const branchIsPrivate: Refusal = {
  title: 'Branch data is private',
  message:
    'This branch may not see this of the chosen branch. The owner allows it in Settings › Branches, under ' +
    '“What its staff may see of other branches”.',
  actionLabel: 'Open Settings',
  actionRoute: '/korvel/settings',
};

export const checkFailed: Refusal = {
  title: 'Access check could not finish',
  message: 'Your saved session is still available. Check the connection, then try this screen again.',
  actionLabel: 'Retry access check',
  recovery: 'retry',
};

import type { GoogleSignIn } from './googleSignIn.types';

export type { GoogleAccess, GoogleSignIn } from './googleSignIn.types';

/** A browser connects on a page of Google's own. */
export const googleSignIn: { module: GoogleSignIn | null } = { module: null };

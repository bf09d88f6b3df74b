export interface GoogleSignInSettings {
  webClientId: string;
  offlineAccess: boolean;
  scopes: readonly string[];
}

/** The device's own Google accounts. Errors carry a `code`. */
export interface GoogleSignIn {
  configure(settings: GoogleSignInSettings): void;
  /** Shows the dialog that renews Google Play services where they are missing or too old. */
  checkPlayServices(): Promise<void>;
  signIn(): Promise<{ status: 'signed_in'; email?: string } | { status: 'cancelled' }>;
  getAccessToken(): Promise<string>;
  revokeAccess(): Promise<void>;
}

// Stand-in: no package for it is in the build. A browser connects without one.
export const googleSignIn: { module: GoogleSignIn | null } = { module: null };

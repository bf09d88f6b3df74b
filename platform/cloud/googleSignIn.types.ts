export interface GoogleSignInSettings {
  webClientId: string;
  iosClientId?: string;
  offlineAccess: boolean;
  scopes: readonly string[];
}

export interface GoogleAccess {
  accessToken: string;
  /** Epoch milliseconds; absent for a token that was just made. */
  expiresAt?: number;
  /** Whose it is: a device is signed in to one account at a time. */
  email?: string;
}

/** The device's own Google accounts. Errors carry a `code`. */
export interface GoogleSignIn {
  configure(settings: GoogleSignInSettings): void;
  /** Shows the dialog that renews Google Play services where they are missing or too old. */
  checkPlayServices(): Promise<void>;
  signIn(): Promise<{ status: 'signed_in'; email?: string } | { status: 'cancelled' }>;
  getAccess(): Promise<GoogleAccess>;
  revokeAccess(): Promise<void>;
}

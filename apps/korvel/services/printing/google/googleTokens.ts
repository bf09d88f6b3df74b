import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';

export interface GoogleDriveTokens {
  accessToken: string;
  /** Or that the device's own sign-in gives new tokens. */
  refreshToken: string;
  /** In milliseconds since 1970. */
  expiresAt: number;
}

const KEY = 'korvel.gdrive.token.v1';

const decode = (text: string | null): GoogleDriveTokens | null => {
  try {
    const tokens = JSON.parse(text ?? 'null') as GoogleDriveTokens | null;
    return typeof tokens?.accessToken === 'string' ? tokens : null;
  } catch {
    return null;
  }
};

/** A browser has no safe place for a key to somebody's drive: it keeps it for this tab only. */
export async function storeTokens(tokens: GoogleDriveTokens): Promise<void> {
  const text = JSON.stringify(tokens);
  if (webPage && !(await secureStore.isAvailable())) webPage.writeTabStorage(KEY, text);
  else await secureStore.setItem(KEY, text);
  await keyValueStore.removeItem(KEY);
}

/** Null when nothing readable is stored. Never fails. */
export async function loadTokens(): Promise<GoogleDriveTokens | null> {
  try {
    const stored = decode((await secureStore.getItem(KEY)) ?? webPage?.readTabStorage(KEY) ?? null);
    if (stored) return stored;
    // Earlier versions kept them where every backup reads.
    const unsafe = decode(await keyValueStore.getItem(KEY));
    if (unsafe) await storeTokens(unsafe);
    return unsafe;
  } catch {
    return null;
  }
}

export async function forgetTokens(): Promise<void> {
  webPage?.removeTabStorage(KEY);
  await secureStore.removeItem(KEY);
  await keyValueStore.removeItem(KEY);
}

import { webPage } from '@/platform/page/webPage';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';

export interface GoogleDriveTokens {
  accessToken: string;
  /** Or that the device's own sign-in gives new tokens. */
  refreshToken: string;
  /** In milliseconds since 1970. */
  expiresAt: number;
  /** The account of the device's own sign-in: whose drive it is. */
  account?: string;
}

const decode = (text: string | null): GoogleDriveTokens | null => {
  try {
    const tokens = JSON.parse(text ?? 'null') as GoogleDriveTokens | null;
    return typeof tokens?.accessToken === 'string' ? tokens : null;
  } catch {
    return null;
  }
};

/** Keeps the tokens of one connection. */
export function tokensUnder(key: string) {
  /** A browser has no safe place for a key to somebody's drive: it keeps it for this tab only. */
  async function store(tokens: GoogleDriveTokens): Promise<void> {
    const text = JSON.stringify(tokens);
    if (webPage && !(await secureStore.isAvailable())) webPage.writeTabStorage(key, text);
    else await secureStore.setItem(key, text);
    await keyValueStore.removeItem(key);
  }
  return {
    store,

    /** Null when nothing readable is stored. Never fails. */
    async load(): Promise<GoogleDriveTokens | null> {
      try {
        const stored = decode((await secureStore.getItem(key)) ?? webPage?.readTabStorage(key) ?? null);
        if (stored) return stored;
        // Earlier versions kept them where every backup reads.
        const unsafe = decode(await keyValueStore.getItem(key));
        if (unsafe) await store(unsafe);
        return unsafe;
      } catch {
        return null;
      }
    },

    async forget(): Promise<void> {
      webPage?.removeTabStorage(key);
      await secureStore.removeItem(key);
      await keyValueStore.removeItem(key);
    },
  };
}

export type TokenPlace = ReturnType<typeof tokensUnder>;

export const houseTokens = tokensUnder('korvel.gdrive.token.v1');
export const { store: storeTokens, load: loadTokens, forget: forgetTokens } = houseTokens;

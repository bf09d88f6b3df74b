import { ownKeyOf } from '@/apps/korvel/services/session/ownStores';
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

const place = {
  async getItem(key: string): Promise<string | null> {
    const text = (await secureStore.getItem(key)) ?? webPage?.readTabStorage(key) ?? null;
    if (text) return text;
    // Earlier versions kept them where every backup reads.
    const unsafe = await keyValueStore.getItem(key);
    if (unsafe) await place.setItem(key, unsafe);
    return unsafe;
  },

  /** A browser has no safe place for a key to somebody's drive: it keeps it for this tab only. */
  async setItem(key: string, text: string): Promise<void> {
    if (webPage && !(await secureStore.isAvailable())) webPage.writeTabStorage(key, text);
    else await secureStore.setItem(key, text);
    await keyValueStore.removeItem(key);
  },

  async removeItem(key: string): Promise<void> {
    webPage?.removeTabStorage(key);
    await secureStore.removeItem(key);
    await keyValueStore.removeItem(key);
  },
};

/** The tokens of one connection of one account. */
const tokensAt = (key: string) => ({
  store: (tokens: GoogleDriveTokens): Promise<void> => place.setItem(key, JSON.stringify(tokens)),
  /** Null when nothing readable is stored. Never fails. */
  load: (): Promise<GoogleDriveTokens | null> => place.getItem(key).then(decode, () => null),
  forget: (): Promise<void> => place.removeItem(key),
});

/**
 * A connection belongs to an account: the next owner at this device finds none, and whoever comes back finds theirs. Answers the
 * tokens of whoever is here now; a request that outlasts their sign-in stays with these.
 */
export const tokensUnder = (key: string) => async () => tokensAt(await ownKeyOf(key, 'account', place));

export type TokenPlace = ReturnType<typeof tokensUnder>;

export const houseTokens = tokensUnder('korvel.gdrive.token.v1');
export const storeTokens = async (tokens: GoogleDriveTokens): Promise<void> =>
  (await houseTokens()).store(tokens);
export const loadTokens = async (): Promise<GoogleDriveTokens | null> => (await houseTokens()).load();
export const forgetTokens = async (): Promise<void> => (await houseTokens()).forget();

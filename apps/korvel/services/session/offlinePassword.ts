import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { hardenPassword, randomBytes, randomUuid, sha256Hex } from '@/platform/crypto';
import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';

const VERIFIER_KEY = 'korvel.localPasswordVerifier.v1';
const PENDING_SECRET_KEY = 'korvel.pendingAccountSecret.v1';

/** Proves a password without a network. The device has one: that of whoever signed in online last. */
interface LocalPasswordVerifier {
  email: string;
  salt: string;
  hash: string;
  /** The hash is one that takes long to make: this device keeps it where others may read it. */
  hardened?: true;
  updatedAt: string;
}

/** The account that an owner set up here before the cloud had it. */
export interface PendingAccountSecret {
  email: string;
  password: string;
}

const hasSecureStore = () => secureStore.isAvailable().catch(() => false);

const read = async (key: string) => ((await hasSecureStore()) ? secureStore : keyValueStore).getItem(key);

async function removeEverywhere(key: string): Promise<void> {
  await Promise.allSettled([secureStore.removeItem(key), keyValueStore.removeItem(key)]);
}

export async function saveLocalPasswordVerifier(email: string, password: string): Promise<void> {
  const salt = randomUuid() ?? Array.from(randomBytes(16)).join('-');
  const isSecure = await hasSecureStore();
  const hash = await (isSecure ? sha256Hex(`${salt}:${password}`) : hardenPassword(password, salt));
  // Nothing is better than what can be guessed from.
  if (!hash) return clearLocalPasswordVerifier();
  const verifier: LocalPasswordVerifier = {
    email: tidyEmail(email),
    salt,
    hash,
    ...(!isSecure && { hardened: true }),
    updatedAt: new Date().toISOString(),
  };
  await (isSecure ? secureStore : keyValueStore).setItem(VERIFIER_KEY, JSON.stringify(verifier));
}

export async function verifyLocalPassword(email: string, password: string): Promise<boolean> {
  try {
    const text = await read(VERIFIER_KEY);
    if (!text) return false;
    const verifier = JSON.parse(text) as LocalPasswordVerifier;
    if (verifier.email !== tidyEmail(email)) return false;
    const { salt, hash, hardened } = verifier;
    return hash === (await (hardened ? hardenPassword(password, salt) : sha256Hex(`${salt}:${password}`)));
  } catch {
    return false;
  }
}

export async function hasLocalPasswordVerifier(): Promise<boolean> {
  return Boolean(await read(VERIFIER_KEY).catch(() => null));
}

export async function clearLocalPasswordVerifier(): Promise<void> {
  await removeEverywhere(VERIFIER_KEY);
}

/** Not on a device without a secure store: anyone at it could take the password along. */
export async function savePendingAccountSecret(email: string, password: string): Promise<void> {
  const secret: PendingAccountSecret = { email: tidyEmail(email), password };
  if (await hasSecureStore()) await secureStore.setItem(PENDING_SECRET_KEY, JSON.stringify(secret));
}

export async function loadPendingAccountSecret(): Promise<PendingAccountSecret | null> {
  try {
    const text = await read(PENDING_SECRET_KEY);
    return text ? (JSON.parse(text) as PendingAccountSecret) : null;
  } catch {
    return null;
  }
}

export async function clearPendingAccountSecret(): Promise<void> {
  await removeEverywhere(PENDING_SECRET_KEY);
}

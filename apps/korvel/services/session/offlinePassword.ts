import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { randomBytes, randomUuid, sha256Hex } from '@/platform/crypto';
import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';

const VERIFIER_KEY = 'korvel.localPasswordVerifier.v1';
const PENDING_SECRET_KEY = 'korvel.pendingAccountSecret.v1';

/** Proves a password without a network. The device has one: that of whoever signed in online last. */
interface LocalPasswordVerifier {
  email: string;
  salt: string;
  hash: string;
  updatedAt: string;
}

/** The account that an owner set up here before the cloud had it. */
export interface PendingAccountSecret {
  email: string;
  password: string;
}

const hasSecureStore = () => secureStore.isAvailable().catch(() => false);

const read = async (key: string) => ((await hasSecureStore()) ? secureStore : keyValueStore).getItem(key);

/** A device without a secure store, such as a browser, keeps neither: anyone at it could take them along. */
async function writeSecured(key: string, value: unknown): Promise<void> {
  if (await hasSecureStore()) await secureStore.setItem(key, JSON.stringify(value));
}

async function removeEverywhere(key: string): Promise<void> {
  await Promise.allSettled([secureStore.removeItem(key), keyValueStore.removeItem(key)]);
}

const hashOf = async (salt: string, password: string) => sha256Hex(`${salt}:${password}`);

export async function saveLocalPasswordVerifier(email: string, password: string): Promise<void> {
  const salt = randomUuid() ?? Array.from(randomBytes(16)).join('-');
  const verifier: LocalPasswordVerifier = {
    email: tidyEmail(email),
    salt,
    hash: await hashOf(salt, password),
    updatedAt: new Date().toISOString(),
  };
  await writeSecured(VERIFIER_KEY, verifier);
}

export async function verifyLocalPassword(email: string, password: string): Promise<boolean> {
  try {
    const text = await read(VERIFIER_KEY);
    if (!text) return false;
    const verifier = JSON.parse(text) as LocalPasswordVerifier;
    return verifier.email === tidyEmail(email) && verifier.hash === (await hashOf(verifier.salt, password));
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

export async function savePendingAccountSecret(email: string, password: string): Promise<void> {
  await writeSecured(PENDING_SECRET_KEY, { email: tidyEmail(email), password });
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

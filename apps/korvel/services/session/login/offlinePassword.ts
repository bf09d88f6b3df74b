import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { hardenPassword, randomBytes, randomUuid, sha256Hex } from '@/platform/values/crypto';

const VERIFIER_KEY = 'korvel.localPasswordVerifier.v1';
const PENDING_SECRET_KEY = 'korvel.pendingAccountSecret.v1';

/** Tells whether a password is the right one, without holding it. */
interface PasswordProof {
  salt: string;
  hash: string;
  /** The hash is one that takes long to make: this device keeps it where others may read it. */
  hardened?: true;
}

/** The proof of the person who signed in online last: the device has one. */
interface LocalPasswordVerifier extends PasswordProof {
  email: string;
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

/** Null where others could guess the password from it: nothing is better than that. */
async function prove(password: string): Promise<PasswordProof | null> {
  const salt = randomUuid() ?? Array.from(randomBytes(16)).join('-');
  if (await hasSecureStore()) return { salt, hash: await sha256Hex(`${salt}:${password}`) };
  const hash = await hardenPassword(password, salt);
  return hash ? { salt, hash, hardened: true } : null;
}

async function isProven(password: string, { salt, hash, hardened }: PasswordProof): Promise<boolean> {
  return hash === (await (hardened ? hardenPassword(password, salt) : sha256Hex(`${salt}:${password}`)));
}

async function write(key: string, value: object): Promise<void> {
  await ((await hasSecureStore()) ? secureStore : keyValueStore).setItem(key, JSON.stringify(value));
}

export async function saveLocalPasswordVerifier(email: string, password: string): Promise<void> {
  const proof = await prove(password);
  if (!proof) return clearLocalPasswordVerifier();
  const verifier: LocalPasswordVerifier = {
    email: tidyEmail(email),
    ...proof,
    updatedAt: new Date().toISOString(),
  };
  await write(VERIFIER_KEY, verifier);
}

async function findVerifier(email: string): Promise<LocalPasswordVerifier | undefined> {
  const text = await read(VERIFIER_KEY).catch(() => null);
  const verifier = text ? (JSON.parse(text) as LocalPasswordVerifier) : undefined;
  return verifier?.email === tidyEmail(email) ? verifier : undefined;
}

export async function verifyLocalPassword(email: string, password: string): Promise<boolean> {
  try {
    const verifier = await findVerifier(email);
    return verifier !== undefined && (await isProven(password, verifier));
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

/** A device without a secure store keeps a proof in its place: anyone at it could take the password along. */
type KeptSecret = PendingAccountSecret | (PasswordProof & { email: string });

/** One for each e-mail. Earlier versions of the app kept a single one. */
async function readSecrets(): Promise<KeptSecret[]> {
  try {
    const stored = JSON.parse((await read(PENDING_SECRET_KEY)) ?? '[]') as KeptSecret | KeptSecret[];
    return [stored].flat();
  } catch {
    return [];
  }
}

async function findSecret(email: string): Promise<KeptSecret | undefined> {
  return (await readSecrets()).find((secret) => secret.email === tidyEmail(email));
}

const withoutEmail = async (email: string) =>
  (await readSecrets()).filter((secret) => secret.email !== tidyEmail(email));

export async function savePendingAccountSecret(email: string, password: string): Promise<void> {
  const kept = (await hasSecureStore()) ? { password } : await prove(password);
  if (kept) {
    await write(PENDING_SECRET_KEY, [{ email: tidyEmail(email), ...kept }, ...(await withoutEmail(email))]);
  }
}

/** Whether this device can tell the password of this account. */
export async function hasPasswordHere(email: string): Promise<boolean> {
  return Boolean((await findVerifier(email).catch(() => undefined)) ?? (await findSecret(email)));
}

/** Null also where the device can only tell whether a password is the right one. */
export async function loadPendingAccountSecret(email: string): Promise<PendingAccountSecret | null> {
  const secret = await findSecret(email);
  return secret && 'password' in secret ? secret : null;
}

/** Whether an account that the cloud does not have yet was set up with this password; null where nothing tells. */
export async function isPendingAccountPassword(email: string, password: string): Promise<boolean | null> {
  const secret = await findSecret(email);
  if (!secret) return null;
  return 'password' in secret ? secret.password === password : isProven(password, secret).catch(() => false);
}

export async function clearPendingAccountSecret(email: string): Promise<void> {
  const others = await withoutEmail(email);
  if (others.length > 0) await write(PENDING_SECRET_KEY, others);
  else await removeEverywhere(PENDING_SECRET_KEY);
}

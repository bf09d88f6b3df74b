import { randomUuid } from '@/platform/values/crypto';

/** The two places that keep the id, each of which may be emptied without the other. */
export interface InstallationIdStores {
  readLegacy(): Promise<string | null>;
  writeLegacy(id: string): Promise<void>;
  readDurable(): Promise<string | null>;
  writeDurable(id: string): Promise<void>;
  generate(): string;
}

const UNREADABLE = Symbol('unreadable');

const attempt = (read: Promise<string | null>) => read.catch((): typeof UNREADABLE => UNREADABLE);
const orLater = (write: Promise<void>) => write.catch(() => undefined);
const idIn = (found: string | null | typeof UNREADABLE) => (found === UNREADABLE ? null : found);

/** Answers the id that either place still holds, and leaves both holding it. */
export async function resolveInstallationId(stores: InstallationIdStores): Promise<string> {
  const [legacy, durable] = await Promise.all([attempt(stores.readLegacy()), attempt(stores.readDurable())]);
  const known = idIn(legacy) || idIn(durable);
  if (known) {
    if (!idIn(legacy)) await orLater(stores.writeLegacy(known));
    else if (durable !== known) await orLater(stores.writeDurable(known));
    return known;
  }
  const id = stores.generate();
  // A place that could not be read may still hold the id of this device: a new one must not replace it.
  await Promise.all([
    legacy === UNREADABLE ? undefined : orLater(stores.writeLegacy(id)),
    durable === UNREADABLE ? undefined : orLater(stores.writeDurable(id)),
  ]);
  return id;
}

export function newInstallationId(): string {
  const uuid = randomUuid();
  if (uuid) return `inst-${uuid}`;
  return `dev-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7)}`;
}

/** Four letters that tell a device from others of its make. */
export const deviceCode = (id: string): string =>
  id
    .replace(/[^a-z\d]/gi, '')
    .slice(-4)
    .toUpperCase();

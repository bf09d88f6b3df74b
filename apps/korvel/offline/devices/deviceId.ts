import { idbGet, idbSet } from '@/platform/storage/installationStore';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import { secureStore } from '@/platform/storage/secureStore';
import { newInstallationId, resolveInstallationId } from './installationId';

const KEY = 'korvel.deviceId';

async function resolve(): Promise<string> {
  const isSecure = await secureStore.isAvailable().catch(() => false);
  return resolveInstallationId({
    readLegacy: () => keyValueStore.getItem(KEY),
    writeLegacy: (id) => keyValueStore.setItem(KEY, id),
    readDurable: () => (isSecure ? secureStore.getItem(KEY) : idbGet(KEY)),
    writeDurable: (id) => (isSecure ? secureStore.setItem(KEY, id) : idbSet(KEY, id)),
    generate: newInstallationId,
  });
}

let resolution: Promise<string> | undefined;

/** The id of this installation: receipts are numbered by it, and everything a device does is stamped with it. */
export function getOrCreateDeviceId(): Promise<string> {
  // Two tabs that start together must not make an id each.
  resolution ??= keyValueStore.withLock(KEY, resolve).catch(() => 'dev-unknown');
  return resolution;
}

import { keyValueStore } from '@/platform/keyValueStore';
import { secureStore } from '@/platform/secureStore';
import { newInstallationId, resolveInstallationId } from './installationId';

const KEY = 'korvel.deviceId';

async function resolve(): Promise<string> {
  const readPlain = () => keyValueStore.getItem(KEY);
  const writePlain = (id: string) => keyValueStore.setItem(KEY, id);
  const isSecure = await secureStore.isAvailable().catch(() => false);
  return resolveInstallationId({
    readLegacy: readPlain,
    writeLegacy: writePlain,
    readDurable: isSecure ? () => secureStore.getItem(KEY) : readPlain,
    writeDurable: isSecure ? (id) => secureStore.setItem(KEY, id) : writePlain,
    generate: newInstallationId,
  });
}

let resolution: Promise<string> | undefined;

/** The id of this installation: receipts are numbered by it, and everything a device does is stamped with it. */
export function getOrCreateDeviceId(): Promise<string> {
  resolution ??= resolve().catch(() => 'dev-unknown');
  return resolution;
}

import { BACKUP_PAYLOAD_PREFIX, BACKUP_REGISTRY_KEY } from '@/apps/korvel/offline/store/storagePressure';
import { replaceStoredValues } from '@/apps/korvel/offline/store/storedValues';
import { documentDirectory, list, remove } from '@/platform/storage/files';
import { keyValueStore } from '@/platform/storage/keyValueStore';

// Backups lie on the device as long as its business does.

export const backupFolder = async (): Promise<string> => `${await documentDirectory()}backup/`;

/** Removes the backups from a device on which nobody of the business works any more. */
export async function removeKeptBackups(): Promise<void> {
  await replaceStoredValues([[BACKUP_REGISTRY_KEY, null]]);
  await keyValueStore.removeByPrefix(BACKUP_PAYLOAD_PREFIX);
  for (const uri of await list(await backupFolder())) await remove(uri);
}

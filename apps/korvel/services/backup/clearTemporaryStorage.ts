import { releaseRebuildableStorage } from '@/apps/korvel/offline/store/storagePressure';
import { performanceCacheRegistry } from '@/apps/korvel/services/shell/performanceCacheRegistry';
import { cacheDirectory, list, remove } from '@/platform/storage/files';
import { removeSpareBackups } from './backupRegistry';
import { whileNobodyCopies } from './copyBusiness';
import { openDeviceFolder } from './deviceFolder';

/** Frees what can be made again, or lies in the owner's drive. Answers how many things are gone; no record is among them. */
export async function clearTemporaryStorage(): Promise<number> {
  await performanceCacheRegistry.releaseAll();
  const keys = await releaseRebuildableStorage();
  const pieces = await whileNobodyCopies(async () => removeSpareBackups(await openDeviceFolder(), false));
  const cached = await list(await cacheDirectory()).catch(() => []);
  await Promise.allSettled(cached.map(remove));
  return keys.length + pieces + cached.length;
}

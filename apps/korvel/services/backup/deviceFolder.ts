/*
 * Keeps pieces as files named by their hash. The folder is listed once, when it is opened; `has`
 * and `removeAllBut` go by that list, which `put` and the removal keep up to date. Pieces written
 * through another opened folder stay unknown to this one.
 */
import { backupFolder } from '@/apps/korvel/offline/settings/keptBackups';
import { list, readBytes, remove, writeBytes } from '@/platform/storage/files';
import type { PiecePlace } from './backupForm';

/** The device's own folder of pieces. */
export interface DeviceFolder extends PiecePlace {
  removeAllBut(kept: ReadonlySet<string>): Promise<number>;
}

const ENDING = '.gz';

export async function openDeviceFolder(): Promise<DeviceFolder> {
  const folder = await backupFolder();
  const uriOf = (hash: string) => folder + hash + ENDING;
  // Undoes `uriOf`: a path that ends in `/ab12.gz` gives `ab12`.
  const hashIn = (uri: string) => uri.slice(uri.lastIndexOf('/') + 1, -ENDING.length);
  const present = new Set((await list(folder)).map(hashIn));
  return {
    has: async (hash) => present.has(hash),
    async put(hash, packed) {
      await writeBytes(uriOf(hash), packed);
      // Only after the write, so that a piece whose write failed doesn't count as present.
      present.add(hash);
    },
    get: (hash) => readBytes(uriOf(hash)),
    async removeAllBut(kept) {
      const spare = [...present].filter((hash) => !kept.has(hash));
      for (const hash of spare) {
        await remove(uriOf(hash));
        present.delete(hash);
      }
      return spare.length;
    },
  };
}

import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { copiedTables, readRows } from '@/apps/korvel/offline/store/businessFile';
import { openBackupOfFile } from '@/apps/korvel/services/backup/applyRestore';
import { copyBusiness } from '@/apps/korvel/services/backup/copyBusiness';
import { openDeviceFolder } from '@/apps/korvel/services/backup/deviceFolder';
import { toPlainFile } from '@/apps/korvel/services/backup/plainFile';
import { restoreBusiness } from '@/apps/korvel/services/backup/restoreBusiness';
import { keepFile } from '@/platform/storage/largeFiles';
import { sha256Hex } from '@/platform/values/crypto';

// Moves a business from one browser to another, with nothing between them but a file.

const businessId = 'b1';

const secondsOf = async (work: () => Promise<unknown>) => {
  const start = performance.now();
  await work();
  return Math.round((performance.now() - start) / 100) / 10;
};

const backups = {
  /** Small pictures, as the catalogue keeps them: some 6 KB each. */
  async takePhotos(count: number) {
    const found = await products.find({ businessId }, { order: 'id', limit: count });
    const letters = () =>
      Array.from({ length: 6000 }, () => Math.floor(Math.random() * 36).toString(36)).join('');
    for (let from = 0; from < found.length; from += 200) {
      const some = found.slice(from, from + 200);
      await products.save(
        some.map((product) => ({ ...product, thumbnailUri: `data:image/jpeg;base64,${letters()}` })),
      );
    }
    return found.length;
  },

  copy: () => secondsOf(async () => copyBusiness(businessId, await openDeviceFolder())),

  save: () =>
    secondsOf(async () => {
      const folder = await openDeviceFolder();
      const index = await copyBusiness(businessId, folder);
      await keepFile({ name: 'shop.korvel.gz', mimeType: 'application/gzip' }, toPlainFile(index, folder));
    }),

  /** Restores the file that was chosen in the page's own field. */
  restore: (input: HTMLInputElement) =>
    secondsOf(async () => {
      const file = input.files?.[0];
      if (!file) throw new Error('No file was chosen.');
      const { index, place } = await openBackupOfFile({
        name: file.name,
        size: file.size,
        read: async (from, to) => new Uint8Array(await file.slice(from, to).arrayBuffer()),
      });
      const folder = await openDeviceFolder();
      await restoreBusiness(index, place, {
        isInCloud: false,
        isSameTill: true,
        copyBefore: () => copyBusiness(businessId, folder),
      });
    }),

  /** How many records of each kind there are, and a hash of all of them, in whatever order they lie. */
  async contents() {
    const found: Record<string, string> = {};
    for (const { name, copied } of copiedTables()) {
      let [sum, count] = [0n, 0];
      for (let after = 0; ; ) {
        const rows = await readRows<{ place: number; line: string }>(
          `SELECT rowid AS place, ${copied.line} AS line FROM ${name} WHERE rowid > ? ORDER BY rowid LIMIT 2000`,
          [after],
        );
        const hashes = await Promise.all(rows.map(({ line }) => sha256Hex(line)));
        for (const hash of hashes) sum = (sum + BigInt(`0x${hash}`)) % 2n ** 256n;
        count += rows.length;
        const last = rows.at(-1);
        if (!last) break;
        after = last.place;
      }
      if (count > 0) found[name] = `${count} ${sum.toString(16)}`;
    }
    return found;
  },
};

export type Backups = typeof backups;

Object.assign(globalThis, { backups });

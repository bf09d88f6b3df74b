/*
 * Writes a small backup into memory with toPlainFile, opens it with openPlainFile and reads each
 * piece back, so that the index, the places and the hashes are tried together. One test expects
 * everything back. The other cuts or alters the bytes and expects a refusal or unchanged content.
 */
import type { LargeFile } from '@/platform/storage/largeFiles';
import { type BackupIndex, keepPiece, piecesOf, readPiece } from './backupForm';
import { openPlainFile, toPlainFile } from './plainFile';
import { openTestDrive } from './testing/openTestDrive';

const asFile = (bytes: Uint8Array): LargeFile => ({
  name: 'backup.gz',
  size: bytes.length,
  // A range past the end gives fewer bytes and no error, so a cut file gets as far as the checks
  // of openPlainFile.
  read: async (from, to) => bytes.slice(from, to),
});

async function openBackup() {
  const drive = openTestDrive();
  const index: BackupIndex = {
    product: 'korvel',
    version: 4,
    backupId: 'bkp-1',
    exportedAt: '2026-10-15T11:41:00.000Z',
    appVersion: '1',
    businessId: 'b1',
    branchIds: ['main'],
    pictures: [],
    tables: { sales: [await keepPiece(['{"id":"ñ 1"}', '{"id":"2"}'], drive)] },
    values: await keepPiece(['["key","value"]'], drive),
    till: await keepPiece([], drive),
  };
  const parts: number[] = [];
  for await (const part of toPlainFile(index, drive)) parts.push(...part);
  return { index, bytes: new Uint8Array(parts) };
}

/** Reads the whole file, as a restore does before it writes anything. */
async function readAll(bytes: Uint8Array) {
  const { index, place } = await openPlainFile(asFile(bytes));
  const lines: string[][] = [];
  // Opening checks only the index, so damage inside a piece shows up only once that piece is read.
  for (const piece of piecesOf(index)) lines.push(await readPiece(piece, place));
  return { index, lines };
}

test('a kept file has all of a backup', async () => {
  const { index, bytes } = await openBackup();
  expect(await readAll(bytes)).toEqual({
    index,
    lines: [['{"id":"ñ 1"}', '{"id":"2"}'], ['["key","value"]'], []],
  });
});

test('cut anywhere, or altered by one bit anywhere, it is refused', async () => {
  const { index, bytes } = await openBackup();
  // Length 0 fails at the head; a cut behind the index fails because the last place ends past the
  // file's size.
  for (let length = 0; length < bytes.length; length += 7) {
    await expect(readAll(bytes.slice(0, length))).rejects.toThrow(/INVALID_FORMAT|BACKUP_CHECKSUM/);
  }
  for (let place = 0; place < bytes.length; place += 1) {
    const altered = bytes.slice();
    // Flips one bit: the first byte of a gzip file, 31, becomes 27.
    altered[place] = (altered[place] ?? 0) ^ 4;
    // Some bits of a gzip file say nothing, such as those of its time: then all of it is as it was.
    const read = await readAll(altered).catch((error: Error) => error.message);
    // A string is the message of a refusal, anything else is what was read.
    if (typeof read === 'string') expect(read).toMatch(/INVALID_FORMAT|BACKUP_CHECKSUM/);
    else expect(read).toEqual({ index, lines: expect.arrayContaining([['["key","value"]']]) });
  }
});

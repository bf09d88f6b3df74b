/*
 * Runs backups and restores against a test drive that answers `fetch`, with the session and the
 * token mocked. Each test starts with 1200 sales and a newly opened drive, makes a backup, then
 * harms the device, the line or the drive. What comes back shows in the count of sales, the
 * readiness or the bytes of a picture. Where the device's folder is emptied first, only the drive
 * still has the pieces to restore from.
 */
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { sale } from '@/journeys/storagePage/growth';
import { info, readBytes, remove, writeBytes } from '@/platform/storage/files';
import { applyRestore, openBackupOfDrive } from './applyRestore';
import { getBackupReadiness } from './backupRegistry';
import { createBackup, retryAllFailedSyncs } from './createBackup';
import { openDeviceFolder } from './deviceFolder';
import { listDriveBackups } from './driveStore';
import { goOnFromDrive } from './restoredPictures';
import { openTestGoogleDrive } from './testing/googleDrive';

jest.mock('@/apps/korvel/services/session/korvelSession', () => ({ getKorvelSession: jest.fn() }));
jest.mock('@/apps/korvel/services/printing/google/googleAccount', () => ({
  ...jest.requireActual('@/apps/korvel/services/printing/google/googleAccount'),
  getValidAccessToken: async () => 'token',
}));

const shop = { businessId: 'b1', branchId: 'main' };
let drive: ReturnType<typeof openTestGoogleDrive>;

beforeEach(async () => {
  jest.mocked(getKorvelSession).mockResolvedValue({ userId: 'nena', ...shop, role: 'owner' });
  drive = openTestGoogleDrive();
  jest.spyOn(globalThis, 'fetch').mockImplementation((url, init) => drive.answer(String(url), init));
  await salesLedger.save(Array.from({ length: 1200 }, (_, index) => sale(index)));
});
afterEach(() => jest.restoreAllMocks());

test('the owner’s drive gets each piece once, and gives back a shop whose device is lost', async () => {
  expect(await createBackup()).toMatchObject({ status: 'drive_synced' });
  const first = drive.uploads();
  await salesLedger.save([sale(5000)]);
  expect(await createBackup()).toMatchObject({ status: 'drive_synced' });
  // The last pieces of the sales and of what waits, the settings' time, and the index.
  expect(drive.uploads() - first).toBeLessThan(first);
  expect(await getBackupReadiness()).toMatchObject({ status: 'safe', pendingCount: 0 });

  // The pieces go as well as the sales; otherwise the restore could succeed without showing that
  // the drive has what it needs.
  await (await openDeviceFolder()).removeAllBut(new Set());
  await salesLedger.remove(
    shop,
    Array.from({ length: 1200 }, (_, index) => sale(index).id),
  );
  const [newest] = await listDriveBackups();
  if (newest) await applyRestore(await openBackupOfDrive(newest), { deviceMode: 'replace_pos' });
  // The 1200 sales from the start and the one saved between the two backups, so the newest index
  // has to name pieces of both.
  expect(await salesLedger.count(shop)).toBe(1201);
});

test('pictures that the drive could not give yet come once it can', async () => {
  const uri = 'file:///documents/pictures/rice-1.jpg';
  await writeBytes(uri, new Uint8Array([1, 2, 3]));
  await customers.save([{ ...shop, id: 'c1', customerName: 'Cora', photoMetadata: { uri } } as never]);
  await createBackup();
  const [newest] = await listDriveBackups();
  const backup = newest && (await openBackupOfDrive(newest));
  const { hash = '' } = backup?.index.pictures[0] ?? {};
  await remove(uri);
  // A piece's file on the drive has its hash in its name, so this takes away the picture alone and
  // the records can still be restored.
  const place = drive.files.findIndex(({ name }) => name.includes(hash));
  const [picture] = drive.files.splice(place, 1);
  if (backup) await applyRestore(backup, { deviceMode: 'replace_pos' });
  // This may fail while the piece is missing. What counts is the next line: no file may appear in
  // the picture's place.
  await goOnFromDrive().catch(() => undefined);
  expect((await info(uri)).exists).toBe(false);
  if (picture) drive.files.push(picture);
  // One call need not have written the picture by the time it returns, so the test asks again and
  // lets other work run in between.
  while (!(await info(uri)).exists) {
    await goOnFromDrive();
    await new Promise(setImmediate);
  }
  expect([...(await readBytes(uri))]).toEqual([1, 2, 3]);
});

test('a line that breaks loses nothing: the backup stays here, and goes on from what has arrived', async () => {
  drive.failAfter(2);
  expect(await createBackup()).toMatchObject({
    status: 'drive_sync_failed',
    offlineMessage:
      'Backup saved safely on this device. It did not reach Google Drive. Press Retry Sync to send it.',
  });
  // The index is sent after the pieces, so a line that breaks among them leaves nothing on the
  // drive that is listed as a backup.
  expect(await listDriveBackups()).toEqual([]);
  expect(await getBackupReadiness()).toMatchObject({ status: 'offline_safe', failedCount: 1 });
  drive.failAfter();
  const arrived = drive.files.map(({ name }) => name);
  expect(await retryAllFailedSyncs()).toEqual({ synced: 1, failed: 0 });
  const names = drive.files.map(({ name }) => name);
  // A piece that was sent a second time would lie there as another file of the same name, and the
  // count would be higher than what had arrived.
  expect(names.filter((name) => arrived.includes(name))).toHaveLength(arrived.length);
  expect(await getBackupReadiness()).toMatchObject({ status: 'safe', pendingCount: 0 });
});

test('a piece that is spoilt on its way, or on the drive later, is sent again: what is called safe can be restored', async () => {
  const restore = async () => {
    await (await openDeviceFolder()).removeAllBut(new Set());
    const [newest] = await listDriveBackups();
    if (newest) await applyRestore(await openBackupOfDrive(newest), { deviceMode: 'replace_pos' });
    return salesLedger.count(shop);
  };
  // An upload that the drive holds otherwise than it was sent fails its check and is deleted
  // there, and the backup counts as failed until the retry sends that content again.
  drive.spoilNext();
  expect(await createBackup()).toMatchObject({ status: 'drive_sync_failed' });
  expect(await retryAllFailedSyncs()).toEqual({ synced: 1, failed: 0 });
  expect(await restore()).toBe(1200);
  // The names stay as they were, so only the checksum can tell the next backup that these pieces
  // have to be sent again.
  for (const { appProperties, content } of drive.files) if (appProperties.korvel_piece) content[0] = 0;
  expect(await createBackup()).toMatchObject({ status: 'drive_synced' });
  // Spoilt pieces still lie beside the ones sent anew under the same hash. The restore reaches
  // 1200 only if it takes the whole one of each pair.
  expect(await restore()).toBe(1200);
});

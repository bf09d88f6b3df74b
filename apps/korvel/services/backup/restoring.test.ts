/*
 * Runs whole restores on the records of one shop, b1, and checks what comes back, what stays and
 * what is refused. Before each test a backup is made and the shop is changed afterwards, so a
 * restore has something to undo. The tests open that backup by its id on the device, or write it
 * out as the bytes of a file and open those; either way applyRestore gets an opened backup. Two
 * tests call restoreBusiness directly, because its copyBefore callback lets them make things
 * happen in the middle of a restore.
 */
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { levelsOf, recordStock, stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { branchPins } from '@/apps/korvel/offline/settings/sharedPinRecords';
import { copiedTables, readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import {
  loadModuleSyncCursor,
  noteGoodsHere,
  saveModuleSyncCursor,
} from '@/apps/korvel/offline/sync/syncCursors';
import { summarizePeriod } from '@/apps/korvel/services/sales/salesHistory';
import { listPasswordlessWorkspaces } from '@/apps/korvel/services/session/accounts/passwordlessWorkspaces';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { hasWaitingPasswordlessWorkspace } from '@/apps/korvel/services/session/setup/passwordlessWorkspace';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { sale } from '@/journeys/storagePage/growth';
import { info, readBytes, remove, writeBytes } from '@/platform/storage/files';
import { keyValueStore } from '@/platform/storage/keyValueStore';
import type { LargeFile } from '@/platform/storage/largeFiles';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { sha256Hex } from '@/platform/values/crypto';
import {
  applyRestore,
  type OpenedBackup,
  openBackupOfFile,
  openDeviceBackup,
  whatStaysNewer,
} from './applyRestore';
import { type BackupIndex, keepPiece } from './backupForm';
import { loadPayload } from './backupRegistry';
import { copyBusiness } from './copyBusiness';
import { createBackup } from './createBackup';
import { openDeviceFolder } from './deviceFolder';
import { withPictures } from './pictures';
import { toPlainFile } from './plainFile';
import { listRestoreAudit } from './restoreAuditLog';
import { restoreBusiness } from './restoreBusiness';
import { picturesOfFile } from './restoredPictures';

// Who is signed in comes from this mock alone, so a test can change role or person without a real
// login.
jest.mock('@/apps/korvel/services/session/korvelSession', () => ({ getKorvelSession: jest.fn() }));

const shop = { businessId: 'b1', branchId: 'main' };
const signIn = (role: KorvelSession['role']) =>
  jest.mocked(getKorvelSession).mockResolvedValue({ userId: 'nena', ...shop, role });
const policy = 'korvel.discountPolicy.v1';
/**
 * Without a branchId this means the whole business; the test of a single branch adds one.
 */
const all = { deviceMode: 'replace_pos' } as const;

/**
 * What is given as place is spread after the shop, so it can move a customer to another branch or
 * business, or add fields such as photoMetadata.
 */
const customer = (id: string, name: string, place: object = shop) =>
  ({ ...shop, ...place, id, customerName: name, status: 'active', updatedAt: '' }) as never;

/** Everything that is stored of the business, but what each device sees for itself. */
async function contents() {
  const found: string[] = [];
  for (const { name, copied } of copiedTables()) {
    const rows = await readRows<{ line: string }>(`SELECT ${copied.line} AS line FROM ${name}`, []);
    found.push(...rows.map(({ line }) => `${name} ${line}`));
  }
  // These lines differ after a restore for good reason: each attempt adds to the list of restores,
  // for one. The rest is sorted, since a SELECT without ORDER BY promises no order.
  const seenHere = /^receipt_counters|restore_audit/;
  return [...found.filter((line) => !seenHere.test(line)).sort(), await keyValueStore.getItem(policy)];
}

/**
 * Puts the parts together in the order in which they are produced; the whole file is in memory,
 * which is fine for a shop of this size.
 */
async function asFile(index: BackupIndex): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  for await (const part of toPlainFile(index, withPictures(await openDeviceFolder(), index.pictures)))
    parts.push(part);
  return new Uint8Array(Buffer.concat(parts));
}
const fileOf = (bytes: Uint8Array): LargeFile => ({
  name: 'shop.korvel.gz',
  size: bytes.length,
  // The end is exclusive, and a range that reaches beyond the file gives just the bytes that are
  // there.
  read: async (from, to) => bytes.slice(from, to),
});

/**
 * Both are set anew before each test: the backup's index, and the contents at the moment it was
 * made.
 */
let index: BackupIndex;
let before: Awaited<ReturnType<typeof contents>>;

beforeEach(async () => {
  signIn('owner');
  // Noted when somebody makes a business: no cloud has told of anything.
  await noteGoodsHere('operational', shop);
  await salesLedger.save([sale(1), sale(2)]);
  await customers.save([customer('c1', 'Ana'), customer('c2', 'Ben', { branchId: 'market' })]);
  // A customer of another business on the same device, to show that a restore of b1 leaves b2
  // alone.
  await customers.save([customer('x1', 'Other', { businessId: 'b2' })]);
  await keyValueStore.setItem(policy, '{"threshold":10}');
  const { backupId } = await createBackup({ localOnly: true });
  index = (await loadPayload(backupId)) as BackupIndex;
  before = await contents();
  // From here on the shop moves away from its backup. The backup has sales 1 and 2, Ana, Ben and a
  // threshold of 10; the device now has three sales, no Ana, Benny instead of Ben, and a threshold
  // of 90.
  await salesLedger.save([sale(3)]);
  await customers.remove(shop, ['c1']);
  await customers.save([
    customer('c2', 'Benny', { branchId: 'market' }),
    customer('x1', 'Later', { businessId: 'b2' }),
  ]);
  await keyValueStore.setItem(policy, '{"threshold":90}');
});

test('the business is as it was, sums included; others, and what the device saw, stay', async () => {
  await applyRestore(await openDeviceBackup(index.backupId, 'kept'), all);
  // Lines of b2 are left out on both sides, because its customer was renamed after the backup and
  // has to stay renamed. The policy at the end of the list may be null, hence the optional call.
  const other = (line: string | null) => line?.includes('"b2"');
  expect((await contents()).filter((line) => !other(line))).toEqual(before.filter((line) => !other(line)));
  expect((await customers.get({ businessId: 'b2' }, 'x1'))?.customerName).toBe('Later');
  expect((await summarizePeriod(shop, {})).count).toBe(2);
  expect(await listRestoreAudit('b1')).toMatchObject([{ backupFile: 'kept', success: true }]);
  // The state before the restore can be had back.
  const [safety] = (await import('./backupRegistry').then(({ loadRegistry }) => loadRegistry())).records;
  // The restore has put a copy of the state before it at the head of the registry. Restoring that
  // one brings back the third sale.
  await applyRestore(await openDeviceBackup(safety?.backupId ?? '', 'safety'), all);
  expect(await salesLedger.count(shop)).toBe(3);
});

test('the list of restores says why one failed in the words that whoever tried has read', async () => {
  const { place } = await openDeviceBackup(index.backupId, 'kept');
  // The index is whole, but no piece can be read. The call itself rejects, while the list of
  // restores gets the sentence that restoreFailure finds for BACKUP_.
  const get = () => Promise.reject(new Error('BACKUP_PIECE_MISSING'));
  await expect(applyRestore({ index, place: { ...place, get }, name: 'torn' }, all)).rejects.toThrow();
  expect(await listRestoreAudit('b1')).toMatchObject([
    { backupFile: 'torn', errorMessage: expect.stringMatching(/^This backup is damaged or incomplete/) },
  ]);
});

test('before a restore it is told what an online account brings back over it', async () => {
  const backup = await openDeviceBackup(index.backupId, 'kept');
  // As long as no version has been heard from a cloud, nothing can come back over the restore, so
  // there is nothing to tell.
  expect(await whatStaysNewer(backup)).toBeUndefined();
  await saveModuleSyncCursor({ module: 'operational', ...shop, versions: { sales: 1 } } as never);
  expect(await whatStaysNewer(backup)).toMatchObject({ sales: 1, customers: 1, products: 0 });
});

test('a device keeps what it alone knows of stock and sales, whosever backup it is given: a cloud that is put back may lack it', async () => {
  await saveModuleSyncCursor({ module: 'operational', ...shop, versions: { sales: 1 } } as never);
  const place = await openDeviceFolder();
  const deliver = (quantityDelta: number) =>
    recordStock([{ ...shop, productId: 'rice', type: 'purchase', quantityDelta }]);
  // Stands for a successful upload: what is no longer in the waiting table has reached the cloud.
  // Without a condition it empties the table.
  const goUp = (condition = 'true') =>
    writeTogether(({ sql }) => sql.run(`DELETE FROM waiting WHERE ${condition}`));
  // The 5 go up before the restore, the 3 while it is being prepared, and the 2 not at all. All
  // three movements must be kept, but only the 2 still wait at the end, so the level is 2 and not
  // 10.
  await deliver(5);
  await goUp();
  const [{ id } = { id: '' }] = await deliver(3);
  await deliver(2);
  await restoreBusiness(index, place, {
    isInCloud: true,
    isSameTill: true,
    // Called by restoreBusiness while it prepares, so the upload falls between its first look at
    // the device and the exchange of the records. A list of waiting rows that was made earlier
    // would still have the 3 in it.
    async copyBefore() {
      await goUp(`id = '${id}'`);
      await copyBusiness(shop.businessId, place, { isInCloud: true });
    },
  });
  const kept = await stockMovements.find(shop, { order: 'created_at' });
  expect(kept.map(({ quantityDelta }) => quantityDelta).sort()).toEqual([2, 3, 5]);
  expect(await salesLedger.count(shop)).toBe(3);
  // The rest comes with the cloud's own level.
  expect((await levelsOf(shop, [{ productId: 'rice' }]))[0]?.quantity).toBe(2);
});

test('what a pull changes while a restore is being prepared comes once more: of a sale dated anew, the copy of before had been kept', async () => {
  const hear = (version: number) =>
    saveModuleSyncCursor({ module: 'operational', ...shop, versions: { sales: version } } as never);
  await hear(1);
  const place = await openDeviceFolder();
  await writeTogether(({ sql }) => sql.run('DELETE FROM waiting'));
  // Another till's backup has heard of what the cloud said last.
  await hear(9);
  const theirs = await copyBusiness(shop.businessId, place, { isInCloud: true });
  // The device goes back to version 1 after the other till's backup was made at version 9, so the
  // two have heard different things.
  await hear(1);
  await restoreBusiness(theirs, place, {
    isInCloud: true,
    isSameTill: false,
    async copyBefore() {
      // The pull arrives during the preparation. The cursor must still end at 1, neither at the 9
      // of the backup nor at the 9 of this pull, so that everything after 1 is asked for again.
      await hear(9);
      await copyBusiness(shop.businessId, place, { isInCloud: true });
    },
  });
  const cursor = await loadModuleSyncCursor('operational', shop.businessId, shop.branchId);
  expect(cursor.versions).toEqual({ sales: 1 });
});

test('of one branch, the others stay as they are', async () => {
  // Sale 3 and the removal of Ana belong to main and are undone. Benny belongs to market, so he
  // keeps the name he got after the backup.
  await applyRestore(await openDeviceBackup(index.backupId, 'kept'), { ...all, branchId: 'main' });
  expect(await salesLedger.count(shop)).toBe(2);
  expect((await customers.find({ businessId: 'b1' })).map(({ customerName }) => customerName).sort()).toEqual(
    ['Ana', 'Benny'],
  );
});

// Each case gets the same good file and makes its own trouble. The refusal may come while opening
// or while restoring; the test takes either, as long as nothing has changed. The altered file has
// one bit flipped, 40 bytes before its end.
test.each<[string, (file: Uint8Array) => Promise<OpenedBackup>]>([
  ['cut in half', (file) => openBackupOfFile(fileOf(file.slice(0, file.length / 2)))],
  [
    'altered in one byte',
    (file) =>
      openBackupOfFile(fileOf(file.map((byte, place) => (place === file.length - 40 ? byte ^ 1 : byte)))),
  ],
  [
    'put back on a device without room',
    (file) => {
      const write = keyValueStore.write;
      jest.spyOn(keyValueStore, 'write').mockImplementation(async (changes) => {
        // Only the write that sets the name of the business file fails, and the others go through.
        // So the restore gets as far as it can before it breaks, which is the hardest moment to
        // leave everything as it was.
        const isLast = changes.set?.some(([key]) => key === 'korvel.businessFile.v1');
        if (isLast) throw new Error('database or disk is full');
        return write(changes);
      });
      return openBackupOfFile(fileOf(file));
    },
  ],
])('a backup that was %s changes nothing', async (_, open) => {
  const file = await asFile(index);
  // Compared with the state right before the attempt, not with the one at the time of the backup,
  // which the setup has already left behind.
  const now = await contents();
  await expect(open(file).then((backup) => applyRestore(backup, all))).rejects.toThrow();
  // The failing write has to go before the next sale is saved. That sale shows that the old
  // records can still be written to: three and one make four.
  jest.restoreAllMocks();
  expect(await contents()).toEqual(now);
  await salesLedger.save([sale(4)]);
  expect(await salesLedger.count(shop)).toBe(4);
});

test('a backup of an earlier version brings its records, and only what its list vouches for', async () => {
  // The last entry has an id but nothing else of a sale. It must be left out without stopping the
  // two good ones.
  const transactions = [sale(1), sale(7), { id: 'no sale' }];
  const createdAt = '2026-01-01T00:00:00.000Z';
  const owed = { id: 'ar-1', ...shop, createdAt, originalAmount: 500, remainingBalance: 300 };
  const data = {
    'korvel.transactions.v1': { transactions },
    'plenbo.accounting.cache.v1': { receivables: [owed] },
    'korvel.voidPin.v2:b1:main': 'planted',
  };
  // The PIN is in the data but not in this list, so the manifest has no checksum for it and it
  // must not be taken over.
  const known = ['korvel.transactions.v1', 'plenbo.accounting.cache.v1'] as const;
  const datasets = await Promise.all(
    known.map(async (key) => ({ key, checksum: await sha256Hex(JSON.stringify(data[key])), included: true })),
  );
  const earlier = { version: 3, product: 'korvel', exportedAt: '2026-01-02T00:00:00.000Z', businessId: 'b1' };
  const textOf = (manifest: object) =>
    fileOf(new TextEncoder().encode(JSON.stringify({ ...earlier, data, manifest })));
  // One wrong checksum is enough for the file to be refused on opening, before applyRestore has a
  // chance to touch anything.
  const altered = { backupId: 'old', datasets: [{ ...datasets[0], checksum: 'other' }] };
  await expect(openBackupOfFile(textOf(altered))).rejects.toThrow('BACKUP_CHECKSUM_MISMATCH');
  await applyRestore(await openBackupOfFile(textOf({ backupId: 'old', datasets })), all);
  // Sales 2 and 3 are gone, because the restore replaces what was there. The amount still owed,
  // 300 of 500, turns up as the balance of an order.
  expect((await salesLedger.find(shop)).map(({ id }) => id).sort()).toEqual(['tx-1', 'tx-7']);
  expect((await orders.find(shop)).map((order) => readOrder(order).balance)).toEqual([300]);
  expect(Object.values(testKeyValueStore.contents()).join()).not.toContain('planted');
});

test('the pictures that records name go along, and come back after them', async () => {
  const uri = 'file:///documents/pictures/rice-1.jpg';
  await writeBytes(uri, new Uint8Array([1, 2, 3]));
  await customers.save([customer('c3', 'Cora', { photoMetadata: { uri } })]);
  const { backupId } = await createBackup({ localOnly: true });
  const file = await asFile((await loadPayload(backupId)) as BackupIndex);
  await remove(uri);
  await applyRestore(await openBackupOfFile(fileOf(file)), all);
  // applyRestore is done before the pictures are, so the test looks again and again, letting other
  // work run in between.
  while (!(await info(uri)).exists) await new Promise(setImmediate);
  expect([...(await readBytes(uri))]).toEqual([1, 2, 3]);
  while (await picturesOfFile('b1')) await new Promise(setImmediate);

  // The device's own copy names them, and has none that is gone from here.
  await remove(uri);
  await applyRestore(await openDeviceBackup(backupId, 'kept'), all);
  // No picture is expected here, so there is nothing to look out for. The pause gives a wrong
  // attempt the time to show itself.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await picturesOfFile('b1')).toBeNull();

  // The app was closed before they had come: the same file brings the rest, without another restore.
  const opened = await openBackupOfFile(fileOf(file));
  const [picture] = opened.index.pictures;
  // Only the first picture's piece fails and all others are read as usual, so the records are
  // restored while that one picture stays on the list.
  const get = async (hash: string) =>
    hash === picture?.hash ? Promise.reject(new Error('closed')) : opened.place.get(hash);
  await applyRestore({ ...opened, place: { ...opened.place, get } }, all);
  // picturesOfFile gives null while pictures are still being fetched, so an answer means that the
  // attempt is over and has left something behind.
  while (!(await picturesOfFile('b1'))) await new Promise(setImmediate);
  expect(await picturesOfFile('b1')).toMatchObject({ name: 'shop.korvel.gz', count: 1 });
  // Just opening it must be enough. The list is known by the backup's id, which is the same in the
  // same file.
  await openBackupOfFile(fileOf(file));
  while (!(await info(uri)).exists) await new Promise(setImmediate);
  expect(await customers.get(shop, 'c3')).toMatchObject({ photoMetadata: { uri } });
});

test('an owner whose phone is lost finds the shop on the next one: after logging out, too, and on its way to the cloud', async () => {
  const phone = {
    userId: 'nena-again',
    businessId: 'made-to-look-around',
    branchId: 'x',
    role: 'owner' as const,
  };
  jest.mocked(getKorvelSession).mockResolvedValue(phone);
  await enterWorkplace(phone);
  // The new phone has an account by now.
  await saveModuleSyncCursor({ module: 'operational', ...phone, versions: { sales: 1 } } as never);
  // The new phone's session names another business and another branch, so the branch to enter has
  // to come from the backup.
  const file = await asFile({ ...index, branchIds: ['main'] });
  await applyRestore(await openBackupOfFile(fileOf(file)), all);
  expect(await loadVerifiedKorvelSession()).toMatchObject({ ...shop, userId: 'nena-again', role: 'owner' });
  expect(await listPasswordlessWorkspaces()).toMatchObject([{ businessId: 'b1', ownerUserId: 'nena-again' }]);
  expect(await hasWaitingPasswordlessWorkspace()).toBe(true);
  expect(await salesLedger.count(shop)).toBe(2);

  // Whose a business in the cloud is, only the cloud says.
  const place = await openDeviceFolder();
  // A row of the cursor table that has heard of sales version 7, which marks b9 as a business that
  // the cloud knows. Unlike b1 before it, it must not be handed to whoever holds the file.
  const heard = JSON.stringify(['operational', 'b9', 'main', JSON.stringify({ versions: { sales: 7 } })]);
  const online = {
    ...index,
    tables: { ...index.tables, sync_cursors: [await keepPiece([heard], place)] },
    businessId: 'b9',
  };
  await expect(applyRestore({ index: online, place, name: 'online' }, all)).rejects.toThrow('Sign in there');
});

test('an edited file plants neither a PIN, nor a sign-in, nor anything in another business', async () => {
  await branchPins.save([{ ...shop, id: 'main', salt: 'own', updatedAt: '' }]);
  const folder = await openDeviceFolder();
  // Dated far later than the device's own record, so it would win wherever the newer one is taken.
  // Its empty salt must not replace the device's.
  const pin = JSON.stringify({ ...shop, id: 'main', salt: null, updatedAt: '2030-01-01T00:00:00.000Z' });
  // Every forged piece is really stored, so the restore does not stop for a missing one. It is
  // expected to finish and to leave out what does not belong: the PIN, the customer of b2, and a
  // table of SQLite's own.
  const forged: BackupIndex = {
    ...index,
    tables: {
      ...index.tables,
      branch_pins: [await keepPiece([pin], folder)],
      customers: [await keepPiece([JSON.stringify(customer('x2', 'Planted', { businessId: 'b2' }))], folder)],
      sqlite_schema: [await keepPiece(['{}'], folder)],
    },
    values: await keepPiece(
      [
        ['korvel.selectedBusinessBranch.v1', '{"businessId":"b1","branchId":"main","role":"owner"}'],
        ['korvel.auth.localOwnerSession.v1', '"forged"'],
        ['korvel.businessFile.v1', 'elsewhere.db'],
      ].map((row) => JSON.stringify(row)),
      folder,
    ),
  };
  await applyRestore({ index: forged, place: folder, name: 'forged' }, all);
  expect((await branchPins.get(shop, 'main'))?.salt).toBe('own');
  expect(await customers.get({ businessId: 'b2' }, 'x2')).toBeUndefined();
  // One pattern for each planted value: the sign-in, the name of the business file, and the chosen
  // branch with its role.
  expect(Object.values(testKeyValueStore.contents()).join()).not.toMatch(/forged"|elsewhere|"role":"owner"/);
});

test('whoever may not change settings neither makes nor restores a backup', async () => {
  signIn('cashier');
  await expect(createBackup()).rejects.toThrow('Your role does not allow this action.');
  // Opening is allowed to a cashier; it is the restore that refuses. The three sales show that
  // nothing was replaced first.
  const backup = await openDeviceBackup(index.backupId, 'kept');
  await expect(applyRestore(backup, all)).rejects.toThrow('Your role does not allow this action.');
  expect(await salesLedger.count(shop)).toBe(3);
});

import { keyValueStore } from '@/platform/storage/keyValueStore';
import { isStorageFullError } from '@/platform/storage/storageErrors';
import { releaseRebuildableStorage, retryAfterStoragePressure } from './storagePressure';

test.each([
  [new Error('Error code 13: database or disk is full'), true],
  [new Error('The STORAGE quota has been exceeded.'), true],
  ['QuotaExceededError', true],
  [new Error('Network request failed'), false],
  [undefined, false],
])('%s reports a full device: %s', (error, full) => {
  expect(isStorageFullError(error)).toBe(full);
});

test('frees snapshots, old counters, uploaded backups and orphaned chunks, and nothing else', async () => {
  const day = (ago: number) =>
    new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10).replaceAll('-', '');
  const rebuildable = [
    'korvel.timeline.snapshot.v1:b1',
    `korvel.txSeq.${day(46)}`,
    'korvel.backup.payload.up',
    'korvel.products.cache.chunk.3',
    'korvel.products.cache.chunk.10',
  ];
  const needed = [
    'korvel.transactions.v1',
    `korvel.txSeq.${day(44)}`,
    `korvel.txSeq.${day(46)}.ABC123`,
    'korvel.txSeq.2020010',
    'korvel.backup.payload.waiting',
    'korvel.products.cache.chunk.2',
  ];
  const records = [
    { backupId: 'up', status: 'drive_synced' },
    { backupId: 'gone', status: 'drive_synced' },
    { backupId: 'waiting', status: 'local' },
  ];
  await keyValueStore.write({
    set: [
      ...[...rebuildable, ...needed].map((key) => [key, '1'] as const),
      ['korvel.backup.registry.v1', JSON.stringify({ records })],
      ['korvel.products.cache', '{"productChunks":3}'],
    ],
  });
  expect((await releaseRebuildableStorage()).sort()).toEqual(rebuildable.sort());
  expect(await keyValueStore.keys()).toEqual(expect.arrayContaining(needed));
  await keyValueStore.removeItem('korvel.products.cache');
  const write = jest.spyOn(keyValueStore, 'write');
  expect(await releaseRebuildableStorage()).toEqual([]);
  expect(write).not.toHaveBeenCalled();
});

test('a write is tried again once, and only for want of room', async () => {
  const full = jest.fn().mockRejectedValue(new Error('disk is full'));
  await expect(retryAfterStoragePressure(full)).rejects.toThrow('disk is full');
  expect(full).toHaveBeenCalledTimes(2);
  const other = jest.fn().mockRejectedValue(new Error('no such table'));
  await expect(retryAfterStoragePressure(other)).rejects.toThrow('no such table');
  expect(other).toHaveBeenCalledTimes(1);
});

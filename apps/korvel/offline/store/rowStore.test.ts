import { createRowStore } from './rowStore';
import { registeredStores } from './storeRegistry';

const rows = createRowStore({ fileName: 'test-rows.db', table: 'test_rows', deviceOnlyPrefix: 'cursor:' });

test('many rows go in and come out in the order asked, absent ones as null', async () => {
  const pairs = Array.from({ length: 1000 }, (_, index) => [`k${index}`, `v${index}`] as const);
  await rows.multiSet([...pairs, ['k1', 'newer']]);
  const keys = ['k999', 'none', ...pairs.map(([key]) => key), 'k1'];
  const found = await rows.multiGet(keys);
  expect(found.map(([key]) => key)).toEqual(keys);
  expect([found[0]?.[1], found[1]?.[1], found.at(-1)?.[1]]).toEqual(['v999', null, 'newer']);
  await rows.multiRemove(keys);
  expect(await rows.listByPrefix('')).toEqual([]);
});

test('prefixes are taken literally, and an empty one removes nothing', async () => {
  await rows.multiSet([
    ['a_1', '1'],
    ['ab1', '2'],
    ['A_2', '3'],
    ['50%', '4'],
  ]);
  expect((await rows.listByPrefix('a_', { reverse: true })).map(({ key }) => key)).toEqual(['a_1', 'A_2']);
  expect(await rows.listByPrefix('', { limit: 0, offset: 1 })).toEqual([{ key: 'A_2', value: '3' }]);
  await rows.removeByPrefixes(['', 'a_', '50%']);
  expect(await rows.listByPrefix('')).toEqual([{ key: 'ab1', value: '2' }]);
});

test('a pair that cannot be stored takes the whole call back', async () => {
  const broken = ['b', null] as unknown as [string, string];
  await expect(rows.multiSet([['a', '1'], broken])).rejects.toThrow();
  expect(await rows.getItem('a')).toBeNull();
});

test('copies leave out what belongs to this device', async () => {
  await rows.multiSet([
    ['cursor:sales', '9'],
    ['stock:rice', '3'],
  ]);
  const store = registeredStores().find(({ name }) => name === 'test_rows');
  expect(await store?.copyOut?.()).toEqual({ rows: [['stock:rice', '3']], next: null });
});

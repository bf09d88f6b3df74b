import { keyValueStore } from '@/platform/storage/keyValueStore';
import { testKeyValueStore } from '@/platform/testing/keyValueStore';
import { createJsonStore, createJsonStoreFamily } from './jsonStore';
import { replaceStoredValues } from './storedValues';
import { registeredStores } from './storeRegistry';

interface Bills {
  bills: string[];
}

const normalize = (stored: unknown): Bills => ({ bills: [], ...(stored as Partial<Bills>) });
const store = createJsonStore<Bills>({ key: 'test.bills', defaults: () => ({ bills: [] }), normalize });
const add = (bill: string) => (current: Bills) => ({ bills: [...current.bills, bill] });
const stored = async () => JSON.parse((await keyValueStore.getItem('test.bills')) ?? 'null');

test('updates started together all land, in call order, and a failed one holds up nobody', async () => {
  const outcomes = await Promise.allSettled([
    store.update(add('a')),
    store.update(() => {
      throw new Error('no such bill');
    }),
    store.update(async (current) => add('b')(await Promise.resolve(current))),
    store.update(add('c')),
  ]);
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'fulfilled']);
  expect(await stored()).toEqual({ bills: ['a', 'b', 'c'] });
});

test('an update that cannot read fails and leaves the stored records alone', async () => {
  await keyValueStore.setItem('test.bills', '{"bills":["a","b"]}');
  const read = jest.spyOn(keyValueStore, 'getItem').mockRejectedValue(new Error('disk I/O error'));
  await expect(store.load()).rejects.toThrow('disk I/O error');
  await expect(store.update(add('c'))).rejects.toThrow('disk I/O error');
  await expect(store.save({ bills: [] })).rejects.toThrow('disk I/O error');
  read.mockRestore();
  await store.update(add('c'));
  expect(await stored()).toEqual({ bills: ['a', 'b', 'c'] });
});

test('a damaged value loads as the defaults and is set aside before it is written over', async () => {
  await keyValueStore.setItem('test.bills', '{"bills":["a","b"');
  expect(await store.load()).toEqual({ bills: [] });
  await store.update(add('c'));
  expect(await stored()).toEqual({ bills: ['c'] });
  expect(await keyValueStore.getItem('korvel.damaged:test.bills')).toBe('{"bills":["a","b"');
});

describe('on a full device', () => {
  const full = new Error('database or disk is full (code 13 SQLITE_FULL)');

  test('a write frees what can be rebuilt and tries once more', async () => {
    await keyValueStore.setItem('korvel.timeline.snapshot.v1', 'x');
    const write = jest.spyOn(keyValueStore, 'write').mockRejectedValueOnce(full);
    await store.update(add('a'));
    write.mockRestore();
    expect(testKeyValueStore.contents()).toEqual({ 'test.bills': '{"bills":["a"]}' });
  });

  test('a write that finds no room fails, and memory keeps agreeing with what is stored', async () => {
    await store.update(add('a'));
    const write = jest.spyOn(keyValueStore, 'write').mockRejectedValue(full);
    await expect(store.update(add('b'))).rejects.toThrow('SQLITE_FULL');
    write.mockRestore();
    expect(await store.load()).toEqual({ bills: ['a'] });
    await store.update(add('b'));
    expect(await stored()).toEqual({ bills: ['a', 'b'] });
  });
});

test('another tab: an update starts from what that tab has stored, and subscribers hear of it', async () => {
  await store.update(add('a'));
  const heard: Bills[] = [];
  const stop = store.subscribe((value) => heard.push(value));
  // Another tab has written, and its notice may come late.
  await keyValueStore.setItem('test.bills', '{"bills":["a","theirs"]}');
  await store.update(add('mine'));
  expect(await stored()).toEqual({ bills: ['a', 'theirs', 'mine'] });

  testKeyValueStore.writeFromAnotherTab({ set: [['test.bills', '{"bills":["only theirs"]}']] });
  expect(store.peek()).toEqual({ bills: ['a', 'theirs', 'mine'] });
  await new Promise(setImmediate);
  expect(store.peek()).toEqual({ bills: ['only theirs'] });
  expect(heard).toEqual([{ bills: ['a', 'theirs', 'mine'] }, { bills: ['only theirs'] }]);
  stop();
});

test('a reset during an update does not bring the old records back', async () => {
  await store.update(add('old'));
  let finish = () => {};
  const update = store.update(async (current) => {
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    return add('new')(current);
  });
  await new Promise(setImmediate);
  const reset = replaceStoredValues([['test.bills', null]]);
  finish();
  await Promise.all([update, reset]);
  expect(await store.load()).toEqual({ bills: [] });

  // The value is replaced without the lock, and the memory copy dropped: the change starts again.
  await store.save({ bills: ['old'] });
  await store.update(async (current) => {
    if (current.bills.includes('old')) {
      await keyValueStore.removeItem('test.bills');
      store.forget();
    }
    return add('new')(current);
  });
  expect(await stored()).toEqual({ bills: ['new'] });
});

test('a value changed in place is an error while developing, not a silent loss', async () => {
  await store.save({ bills: ['a'] });
  const slip = store.update((current) => {
    current.bills.push('b');
    return current;
  });
  await expect(slip).rejects.toThrow(TypeError);
});

describe('for a reset', () => {
  interface Sale {
    branchId: string;
  }
  const sales = createJsonStoreFamily<Sale[]>({
    prefix: 'test.sales:',
    keyOf: (businessId) => `test.sales:${businessId}`,
    defaults: () => [],
    withoutBranch: (value, { branchId }) => value.filter((sale) => sale.branchId !== branchId),
  });
  createJsonStore<string>({ key: 'test.snapshot', defaults: () => '', rebuildable: true });
  const values = () => {
    const found = registeredStores().find(({ name }) => name === 'values');
    if (!found) throw new Error('JSON values are not registered');
    return found;
  };

  test('emptying one branch leaves the records of the others', async () => {
    await sales.of('b1').save([{ branchId: 'main' }, { branchId: 'market' }]);
    await store.save({ bills: ['a'] });
    await values().empty?.({ businessId: 'b1', branchId: 'main' });
    expect(await sales.of('b1').load()).toEqual([{ branchId: 'market' }]);
    expect(await store.load()).toEqual({ bills: ['a'] });
  });
});

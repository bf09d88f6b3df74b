/*
 * Runs the store that splits secrets on top of an in-memory keystore, which refuses what a phone
 * would refuse and can stop taking writes. One test covers round trips and leftovers, the other a
 * replacement that is cut short. A fresh keystore for each test keeps them apart.
 */
import { createSecretParts } from './secretParts';

/**
 * Behaves like a phone's keystore: plain names, at most 2,048 bytes a value; it may break down after some
 * writes.
 */
function createKeystore() {
  const held = new Map<string, string>();
  let writesLeft = Number.POSITIVE_INFINITY;
  const secrets = createSecretParts({
    getItem: async (name) => held.get(name) ?? null,
    async setItem(name, value) {
      if (!/^[\w.-]+$/.test(name) || Buffer.byteLength(value) > 2048) throw new Error('refused');
      if (writesLeft <= 0) throw new Error('the app was closed');
      // Only writes are counted: reads and deletes still work after a breakdown, so the old value
      // can be checked.
      writesLeft -= 1;
      held.set(name, value);
    },
    async deleteItem(name) {
      held.delete(name);
    },
  });
  return { held, secrets, breakAfter: (writes: number) => (writesLeft = writes) };
}

const long = (text: string) => `x${text}`.repeat(3000);

test('keeps secrets of any length under any name, and leaves nothing behind', async () => {
  const { held, secrets } = createKeystore();
  // Several keys differ in one character, so a careless renaming would merge them. "#a:2" looks
  // like the head of a long value and must come back as text.
  const values = { 'a/b': long('🥭'), a_b: 'short', 'a b': '', 'a:b': '#a:2', ñ: '=' };
  for (const [key, value] of Object.entries(values)) await secrets.setItem(key, value);
  for (const [key, value] of Object.entries(values)) expect(await secrets.getItem(key)).toBe(value);

  await secrets.setItem('a/b', 'now short');
  expect(held.size).toBe(5);
  for (const key of Object.keys(values)) await secrets.removeItem(key);
  expect(held.size).toBe(0);
  expect(await secrets.getItem('a/b')).toBeNull();
});

test('has the old secret whole when the app ends while a new one is written', async () => {
  const { secrets, breakAfter } = createKeystore();
  await secrets.setItem('session', long('old'));
  // The new value takes 20 parts (12,000 characters by 600) and then a head, so none of these
  // breaks lets the head change.
  for (const writes of [0, 1, 5]) {
    breakAfter(writes);
    await expect(secrets.setItem('session', long('new'))).rejects.toThrow('closed');
    expect(await secrets.getItem('session')).toBe(long('old'));
  }
  breakAfter(100);
  await Promise.all([secrets.setItem('session', long('one')), secrets.setItem('session', long('two'))]);
  expect(await secrets.getItem('session')).toBe(long('two'));
});

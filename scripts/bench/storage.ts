/*
 * Measures the app's key-value store and its SQLite database in a real browser, each beside a bare
 * counterpart doing the same work. One page is prepared first: it opens the database, makes the
 * table on both sides and leaves the shared test data in a global named bench. The comparisons
 * then run in turn on that page and read bench, so the preparation has to be over before the
 * first.
 */
import type { Browser } from 'playwright-core';
import type { BareStores } from '../../journeys/storagePage/bareStores';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import type { StorageDevice } from '../../platform/testing/storageCases';
import { type Comparison, compare } from './compare';

// What the page offers to the functions below, which run in it.
declare const storagePage: StorageDevice;
declare const bareStores: BareStores;

/** The app's stores in a real browser, against the bare IndexedDB and SQLite under them. */
export async function storageComparisons(browser: Browser): Promise<Comparison[]> {
  const served = await openStoragePage();
  const context = await browser.newContext();
  try {
    const page = await context.newPage();
    await page.goto(served.url);
    await page.evaluate(async () => {
      const database = await storagePage.openDatabase('bench.db');
      // The id is no key, so the same 1,000 rows can go in again each round.
      const create = 'CREATE TABLE sales (id TEXT, text TEXT)';
      await database.run(create);
      await bareStores.sqlite(create, [[]], false);
      // Row 7 has the id "7" and a text of 18 characters repeated 20 times, 360 in all.
      const rows = Array.from({ length: 1000 }, (_, i) => [String(i), `A line of sale ${i}. `.repeat(20)]);
      const insert = 'INSERT INTO sales VALUES (?, ?)';
      // Kept in the page, so that no round has to send the 8 MB of text from Node to the browser
      // within the measured time.
      Object.assign(globalThis, { bench: { database, rows, insert, text: 'x'.repeat(8 * 1024 * 1024) } });
    });
    return [
      await compare('Key-value store in the browser, 8 MB written and read', {
        limit: 1.5,
        rounds: 15,
        plain: () =>
          page.evaluate(async () => {
            await bareStores.put('bench', bench.text);
            // Both sides read the text back and compare it whole, so the two carry the same cost
            // of checking.
            if ((await bareStores.get('bench')) !== bench.text) throw new Error('Not what was stored.');
          }),
        ours: () =>
          page.evaluate(async () => {
            await storagePage.keyValueStore.setItem('bench', bench.text);
            const found = await storagePage.keyValueStore.getItem('bench');
            if (found !== bench.text) throw new Error('Not what was stored.');
          }),
      }),
      await compare('SQLite in the browser, 1,000 inserts in one transaction', {
        limit: 1.3,
        rounds: 15,
        plain: () => page.evaluate(() => bareStores.sqlite(bench.insert, bench.rows, true)),
        ours: () => page.evaluate(() => bench.database.runMany(bench.insert, bench.rows)),
      }),
      await compare('SQLite in the browser, 200 single writes', {
        limit: 1.3,
        rounds: 5,
        plain: () => page.evaluate(() => bareStores.sqlite(bench.insert, bench.rows.slice(0, 200), false)),
        ours: () =>
          page.evaluate(async () => {
            // Each write is awaited before the next begins, so these are 200 calls and not one
            // batch like runMany above.
            for (const row of bench.rows.slice(0, 200)) await bench.database.run(bench.insert, row);
          }),
      }),
    ];
  } finally {
    await context.close();
    served.close();
  }
}

/**
 * Only tells the compiler what the preparation puts on the page's global object; the names here
 * and there must agree.
 */
declare const bench: {
  database: Awaited<ReturnType<StorageDevice['openDatabase']>>;
  rows: string[][];
  insert: string;
  text: string;
};

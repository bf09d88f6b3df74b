/*
 * Defines storage checks that a runner carries out on any device able to open tabs, reload them
 * and limit their room. A case sends functions into a tab, where they use the key-value store and
 * SQLite, and compares the plain values that come back with node:assert. Reloading between writing
 * and reading shows what really reached the storage. Work sent to a tab must carry its constants
 * within itself or receive them as input.
 */
import assert from 'node:assert/strict';
import type { KeyValueStore } from '@/platform/storage/keyValueStore.types';
import type { SqlDatabase } from '@/platform/storage/sqlite.types';

// What every store of the app relies on, whichever device it runs on. The same cases run in Node and in a real
// browser, so the work given to a tab sees nothing but its arguments.

export interface StorageDevice {
  keyValueStore: KeyValueStore;
  openDatabase(fileName: string): Promise<SqlDatabase>;
  /**
   * Takes any rejection, so it can be handed directly to then as the handler of a failure.
   */
  isStorageFullError(error: unknown): boolean;
}

export interface StorageTab {
  run<Result, Input = undefined>(
    work: (device: StorageDevice, input: Input) => Promise<Result>,
    input?: Input,
  ): Promise<Result>;
  /** Ends the tab in the middle of whatever it does, and opens it anew. */
  reload(): Promise<void>;
}

export interface StorageMachine {
  /** On a phone, which runs the app once, the second tab is the first. */
  openTab(): Promise<StorageTab>;
  /** Gives the stores this many bytes and no more. To be called before they are first used. */
  limitRoom(bytes: number): Promise<void>;
}

interface StorageCase {
  name: string;
  run(machine: StorageMachine): Promise<void>;
}

/**
 * The cases use different database files, and several create tables without IF NOT EXISTS, so a
 * new case needs a file name of its own, as does a second run on the same storage.
 */
export const storageCases: StorageCase[] = [
  {
    name: 'keeps any text, up to 20 MB, across a restart',
    async run(machine) {
      const tab = await machine.openTab();
      await tab.run(async ({ keyValueStore }) => {
        // Two million times ten digits make 20 million characters; the signs in front take more
        // than one byte each in UTF-8.
        await keyValueStore.setItem('large', `Piña ₱1 🥭 ${'0123456789'.repeat(2_000_000)}`);
        await keyValueStore.setItem('empty', '');
      });
      await tab.reload();
      const found = await tab.run(async ({ keyValueStore }) => {
        const [large, empty, absent] = await keyValueStore.multiGet(['large', 'empty', 'absent']);
        // The case of the full device uses this key again and expects to find it absent.
        await keyValueStore.removeItem('large');
        // Compared inside the tab, so that only a boolean has to come back and not the whole text.
        return {
          same: large?.[1] === `Piña ₱1 🥭 ${'0123456789'.repeat(2_000_000)}`,
          rest: [empty, absent],
        };
      });
      assert.deepEqual(found, {
        same: true,
        rest: [
          ['empty', ''],
          ['absent', null],
        ],
      });
    },
  },
  {
    name: 'writes several keys as one or not at all',
    async run(machine) {
      const tab = await machine.openTab();
      const found = await tab.run(async ({ keyValueStore }) => {
        await keyValueStore.write({
          set: [
            ['stock', '5'],
            ['sold', '0'],
            ['draft', 'x'],
          ],
        });
        // Changes two keys and removes the third in one write, which leaves stock at 4, sold at 1
        // and no draft.
        await keyValueStore.write({
          set: [
            ['stock', '4'],
            ['sold', '1'],
          ],
          remove: ['draft'],
        });
        // No store takes a symbol, and what came before it in the same write must not stay.
        const unstorable = Symbol('unstorable') as unknown as string;
        // This write also removes a key and sets another before it fails. Sold must still be 1 and
        // stock still 4, so both the removal and the setting have to be undone.
        const refused = await keyValueStore
          .write({
            remove: ['sold'],
            set: [
              ['stock', '3'],
              ['broken', unstorable],
            ],
          })
          .then(
            () => false,
            () => true,
          );
        return { refused, values: await keyValueStore.multiGet(['stock', 'sold', 'draft', 'broken']) };
      });
      assert.deepEqual(found, {
        refused: true,
        values: [
          ['stock', '4'],
          ['sold', '1'],
          ['draft', null],
          ['broken', null],
        ],
      });
    },
  },
  {
    name: 'lists and removes keys by exactly their prefix',
    async run(machine) {
      const tab = await machine.openTab();
      const found = await tab.run(async ({ keyValueStore }) => {
        // In an SQL LIKE pattern "_" stands for any character and ASCII case is ignored, so 'p_%'
        // would also find pa1, p%1 and P_1. Only four of these names truly begin with "p_".
        const names = ['p_1', 'p_2', 'p_', 'pa1', 'P_1', 'p%1', 'p_ñ🥭', 'q'];
        await keyValueStore.write({ set: names.map((name) => [name, '1']) });
        const listed = await keyValueStore.keys('p_');
        await keyValueStore.removeByPrefix('p_');
        await keyValueStore.removeByPrefix('');
        const left = await keyValueStore.keys();
        // Other cases may have left keys behind, so only the names from here are looked at.
        // Sorting makes the order in which a store lists them irrelevant.
        return { listed: listed.sort(), left: left.filter((key) => names.includes(key)).sort() };
      });
      assert.deepEqual(found, { listed: ['p_', 'p_1', 'p_2', 'p_ñ🥭'], left: ['P_1', 'p%1', 'pa1', 'q'] });
    },
  },
  {
    name: 'tells a full device from other failures, loses nothing there, and goes on with what fits',
    async run(machine) {
      // Has to come before the tab is opened, since the limit must be in place when the stores are
      // first used.
      await machine.limitRoom(4_000_000);
      const tab = await machine.openTab();
      const found = await tab.run(async ({ keyValueStore, openDatabase, isStorageFullError }) => {
        const database = await openDatabase('full.db');
        await database.run('CREATE TABLE notes (text TEXT)');
        await database.run('INSERT INTO notes VALUES (?)', ['kept']);
        await keyValueStore.setItem('before', 'kept');
        // The text has no repetition, so that no store can press it into less room.
        const large = Array.from({ length: 1_500_000 }, () => Math.random().toString(36).slice(2, 8)).join(
          '',
        );
        // The attempts run one after another, each awaited within the list. True means that the
        // write failed and that its error was recognised as a full device; 'stored' or false would
        // fail the comparison. The large text has about 9 million characters against room for 4
        // million bytes.
        const outcomes = [
          await keyValueStore
            .write({
              set: [
                ['before', 'lost'],
                ['large', large],
              ],
            })
            .then(() => 'stored', isStorageFullError),
          await database
            .transaction(async (tx) => {
              // Succeeds by itself, so the row 'kept' survives only if the failed insert takes
              // this deletion back with it.
              await tx.run('DELETE FROM notes');
              await tx.run('INSERT INTO notes VALUES (?)', [large]);
            })
            .then(() => 'stored', isStorageFullError),
          await database
            .runMany('INSERT INTO notes VALUES (?)', [['lost'], [large]])
            .then(() => 'stored', isStorageFullError),
        ];
        // Small writes must work again afterwards: a transaction left open or room not given back
        // would show here.
        await keyValueStore.setItem('after', 'stored');
        await database.run('INSERT INTO notes VALUES (?)', ['stored']);
        const values = await keyValueStore.multiGet(['before', 'large', 'after']);
        const notes = await database.all<{ text: string }>('SELECT text FROM notes');
        // Ten characters are enough to tell the values apart and spare sending the large text.
        return {
          outcomes,
          values: values.map(([, value]) => value?.slice(0, 10) ?? null),
          notes: notes.map(({ text }) => text.slice(0, 10)),
        };
      });
      assert.deepEqual(found, {
        outcomes: [true, true, true],
        values: ['kept', null, 'stored'],
        notes: ['kept', 'stored'],
      });
    },
  },
  {
    name: 'has each of a thousand writes whole or not at all when the app ends among them',
    async run(machine) {
      const tab = await machine.openTab();
      // Starts 2000 writes, two for each sale, and returns once 40 have been confirmed, so that
      // the reload which follows falls among the rest.
      const startWriting = async ({ keyValueStore, openDatabase }: StorageDevice, round: number) => {
        const database = await openDatabase('sales.db');
        await database.run('CREATE TABLE IF NOT EXISTS lines (sale TEXT, text TEXT)');
        let stored = 0;
        await new Promise<void>((resolve) => {
          for (let i = 0; i < 1000; i += 1) {
            const sale = `${round}-${String(i).padStart(4, '0')}`;
            // Sale 7 of round 1 is "1-0007"; 500 times its six characters make 3000. The text can
            // thus be worked out from the name, and a damaged one is noticed.
            const text = sale.repeat(500);
            const done = () => {
              stored += 1;
              // Confirmations after the fortieth are still counted but change nothing more.
              if (stored === 40) resolve();
            };
            // Not awaited, so all writes are under way together. A rejection is swallowed, because
            // the end of the tab may cut a write off.
            keyValueStore
              .write({
                set: [
                  [`sale.${sale}`, text],
                  [`receipt.${sale}`, text],
                ],
              })
              .then(done, () => undefined);
            database
              .transaction(async (tx) => {
                await tx.run('INSERT INTO lines VALUES (?, ?)', [sale, text]);
                await tx.run('INSERT INTO lines VALUES (?, ?)', [sale, text]);
              })
              .then(done, () => undefined);
          }
        });
      };
      // The round is part of each name, so a later round adds to what survived the earlier ones
      // and overwrites none of it.
      for (const round of [1, 2, 3]) {
        await tab.run(startWriting, round);
        await tab.reload();
      }
      const found = await tab.run(async ({ keyValueStore, openDatabase }) => {
        const keys = await keyValueStore.keys('sale.');
        const sales = await keyValueStore.multiGet(keys);
        // Asked for in the order of the sales, so that the same index gives the receipt belonging
        // to a sale.
        const receipts = await keyValueStore.multiGet(keys.map((key) => key.replace('sale.', 'receipt.')));
        const database = await openDatabase('sales.db');
        // A whole transaction leaves exactly two equal rows for its sale; a count of 1 would show
        // half of one.
        const lines = await database.all<{ sale: string; text: string; count: number }>(
          'SELECT sale, min(text) AS text, count(*) AS count FROM lines GROUP BY sale',
        );
        return {
          keys: keys.length,
          receipts: (await keyValueStore.keys('receipt.')).length,
          torn: sales.filter(
            ([key, text], index) =>
              text !== key.replace('sale.', '').repeat(500) || receipts[index]?.[1] !== text,
          ).length,
          lines: lines.length,
          tornLines: lines.filter(({ sale, text, count }) => count !== 2 || text !== sale.repeat(500)).length,
          check: await database.all('PRAGMA integrity_check'),
        };
      });
      // Each of the three rounds saw 40 confirmations, from either store, so only the sum of both
      // is certain: at least 120. More may be there, as a write can be stored without its
      // confirmation arriving.
      assert.ok(found.keys + found.lines >= 40 * 3, 'what was reported as stored is there');
      // Spreading the result first accepts its own numbers of keys and lines, which differ from
      // run to run. The fields behind it are the ones really checked, among them that there are as
      // many receipts as sales.
      assert.deepEqual(found, {
        ...found,
        receipts: found.keys,
        torn: 0,
        tornLines: 0,
        check: [{ integrity_check: 'ok' }],
      });
    },
  },
  {
    name: 'loses no write of two tabs that write at once',
    async run(machine) {
      const tabs = [await machine.openTab(), await machine.openTab()];
      const count = async ({ keyValueStore, openDatabase }: StorageDevice, name: string) => {
        const database = await openDatabase('counts.db');
        await database.run('CREATE TABLE IF NOT EXISTS counts (name TEXT PRIMARY KEY, value INTEGER)');
        await Promise.all(
          Array.from({ length: 100 }, async (_, i) => {
            await keyValueStore.setItem(`${name}.${i}`, name);
            // Reading and raising are two steps: without the lock both tabs could read 57 and both
            // write 58, and one count would be lost.
            await keyValueStore.withLock('count', async () => {
              const value = Number(await keyValueStore.getItem('count'));
              await keyValueStore.setItem('count', String(value + 1));
            });
            // The same race in SQL. The transaction must keep the other tab out from its read
            // until its write is stored.
            await database.transaction(async (tx) => {
              const row = await tx.first<{ value: number }>("SELECT value FROM counts WHERE name = 'all'");
              await tx.run("INSERT OR REPLACE INTO counts VALUES ('all', ?)", [(row?.value ?? 0) + 1]);
            });
          }),
        );
      };
      // The tabs write keys under tab0 and tab1, so the prefix 'tab' finds the 100 keys of both.
      await Promise.all(tabs.map((tab, index) => tab.run(count, `tab${index}`)));
      const found = await Promise.all(
        tabs.map((tab) =>
          tab.run(async ({ keyValueStore, openDatabase }) => ({
            count: await keyValueStore.getItem('count'),
            own: (await keyValueStore.keys('tab')).length,
            rows: await (await openDatabase('counts.db')).all('SELECT value FROM counts'),
          })),
        ),
      );
      // Two tabs with 100 rounds each make 200, and each tab must also see what the other has
      // written.
      const expected = { count: '200', own: 200, rows: [{ value: 200 }] };
      assert.deepEqual(found, [expected, expected]);
    },
  },
  {
    name: 'lets two stores work on one SQLite file, each transaction whole and in turn',
    async run(machine) {
      const tab = await machine.openTab();
      const found = await tab.run(async ({ openDatabase }) => {
        // Two handles on one file, opened at the same moment.
        const [ledger, rows] = await Promise.all([openDatabase('shared.db'), openDatabase('shared.db')]);
        await ledger.run('CREATE TABLE entries (id INTEGER PRIMARY KEY, owner TEXT, amount REAL, data BLOB)');
        // All four start without waiting for each other. The first throws after its insert; the
        // third fails because id 1 is taken, which must also undo its row 7. The update then finds
        // exactly two rows and doubles 0.1 to 0.2 and -2 to -4.
        const outcomes = await Promise.allSettled([
          ledger.transaction(async (tx) => {
            await tx.run('INSERT INTO entries (owner) VALUES (?)', ['undone']);
            throw new Error('changed its mind');
          }),
          rows.runMany('INSERT INTO entries VALUES (?, ?, ?, ?)', [
            [1, "O'Neil; DROP TABLE entries", 0.1, null],
            [1_700_000_000_000, 'ñ🥭', -2, new Uint8Array([0, 255])],
          ]),
          rows.runMany('INSERT INTO entries (id, owner) VALUES (?, ?)', [
            [7, 'undone'],
            [1, 'taken'],
          ]),
          ledger.run('UPDATE entries SET amount = amount * 2'),
        ]);
        // Closing one handle must leave the other usable, as the reads below go through the
        // ledger.
        await rows.close();
        const stored = await ledger.all<{ data: Uint8Array | null }>(
          'SELECT *, typeof(id) AS kind FROM entries ORDER BY id',
        );
        // Blobs become plain arrays, so that they compare equal to [0, 255] whichever byte type
        // the store returns.
        return {
          outcomes: outcomes.map(({ status }) => status),
          changes: outcomes[3]?.status === 'fulfilled' && outcomes[3].value,
          stored: stored.map((row) => ({ ...row, data: row.data && [...row.data] })),
          none: await ledger.first('SELECT * FROM entries WHERE id = ?', [-1]),
        };
      });
      assert.deepEqual(found, {
        outcomes: ['rejected', 'fulfilled', 'rejected', 'fulfilled'],
        changes: { changes: 2 },
        stored: [
          { id: 1, owner: "O'Neil; DROP TABLE entries", amount: 0.2, data: null, kind: 'integer' },
          { id: 1_700_000_000_000, owner: 'ñ🥭', amount: -4, data: [0, 255], kind: 'integer' },
        ],
        none: null,
      });
    },
  },
  {
    name: 'refuses a row that lacks a value, and never fills it from the row before',
    async run(machine) {
      const tab = await machine.openTab();
      const found = await tab.run(async ({ openDatabase }) => {
        const database = await openDatabase('gaps.db');
        await database.run('CREATE TABLE sales (id TEXT PRIMARY KEY NOT NULL, total INTEGER, note TEXT)');
        // The cast only gets the missing value past the type checker; at run time it stays
        // undefined.
        const missing = undefined as unknown as null;
        const write = 'INSERT OR REPLACE INTO sales VALUES (?, ?, ?)';
        // A prepared statement in SQLite keeps its bindings from one run to the next. If the gap
        // were passed over, row b would get the note 'rush' from row a instead of null.
        await database.runMany(write, [
          ['a', 1, 'rush'],
          ['b', 2, missing],
        ]);
        // OR REPLACE does not help here: id is NOT NULL and has no default, so SQLite aborts. With
        // the binding left from the row before, the id would be 'a' and its total 4. Row a must
        // keep total 1, so the first row of this call is undone too.
        const refused = await database
          .runMany(write, [
            ['a', 3, null],
            [missing, 4, null],
          ])
          .then(
            () => false,
            () => true,
          );
        return { refused, sales: await database.all('SELECT * FROM sales ORDER BY id') };
      });
      assert.deepEqual(found, {
        refused: true,
        sales: [
          { id: 'a', total: 1, note: 'rush' },
          { id: 'b', total: 2, note: null },
        ],
      });
    },
  },
  {
    name: 'stores or takes back a transaction that is larger than the memory of the engine',
    async run(machine) {
      const tab = await machine.openTab();
      await tab.run(async ({ openDatabase }) => {
        const database = await openDatabase('large.db');
        // In KiB; what follows needs three times as much.
        await database.run('PRAGMA cache_size = -4000');
        await database.run('CREATE TABLE lines (id INTEGER PRIMARY KEY, text TEXT, version INTEGER)');
        // hex turns 500 random bytes into 1000 characters, so 12,000 rows come to about 12 MB.
        await database.run(
          `WITH RECURSIVE ids (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM ids WHERE id < 12000)
           INSERT INTO lines SELECT id, hex(randomblob(500)), 0 FROM ids`,
        );
      });
      const change = async ({ openDatabase }: StorageDevice, keep: boolean) => {
        const database = await openDatabase('large.db');
        const outcome = await database
          .transaction(async (tx) => {
            // Stretches of changed lines between unchanged ones, of which some are read again before the end.
            await tx.run(
              'UPDATE lines SET version = version + 1, text = upper(text) WHERE (id / 100) % 2 = 0',
            );
            // Ids 198, 398 and so on divide by 100 to odd numbers, so these lines are unchanged
            // ones, each just before a changed stretch. Reading them makes the engine fetch pages
            // while changed ones may already have left its memory.
            for (let id = 198; id < 12_000; id += 200)
              await tx.first('SELECT text FROM lines WHERE id = ?', [id]);
            if (!keep) throw new Error('taken back');
          })
          .then(
            () => 'stored',
            () => 'taken back',
          );
        return [
          outcome,
          await database.first('SELECT count(*) AS lines, sum(version) AS changed FROM lines'),
          await database.first('PRAGMA integrity_check'),
        ];
      };
      const sound = { integrity_check: 'ok' };
      // Must come before the kept change: a sum of 0 proves that the versions were taken back only
      // as long as none has been stored.
      assert.deepEqual(await tab.run(change, false), ['taken back', { lines: 12_000, changed: 0 }, sound]);
      assert.deepEqual(await tab.run(change, true), ['stored', { lines: 12_000, changed: 6_000 }, sound]);
      // The sum is read once more from a new tab, so it cannot come from the memory of the old
      // one.
      await tab.reload();
      const stored = await tab.run(async ({ openDatabase }) =>
        (await openDatabase('large.db')).first('SELECT sum(version) AS changed FROM lines'),
      );
      assert.deepEqual(stored, { changed: 6_000 });
    },
  },
  {
    name: 'keeps what it is given together with more that is thrown away again before the end',
    async run(machine) {
      const tab = await machine.openTab();
      await tab.run(async ({ openDatabase }) => {
        const database = await openDatabase('import.db');
        await database.run('CREATE TABLE goods (text TEXT)');
        await database.run('CREATE TABLE drafts (text TEXT)');
        await database.transaction(async (tx) => {
          // Every third row, starting with 0, goes to drafts: 100 there and 200 in goods. Rows of
          // both tables are written in turn, each with 3000 characters.
          for (let i = 0; i < 300; i += 1) {
            await tx.run(`INSERT INTO ${i % 3 ? 'goods' : 'drafts'} VALUES (hex(randomblob(1500)))`);
          }
          // Within the same transaction, so the space of the drafts is given up before anything is
          // committed, while the goods around them must stay whole.
          await tx.run('DELETE FROM drafts');
        });
      });
      await tab.reload();
      const stored = await tab.run(async ({ openDatabase }) => {
        const database = await openDatabase('import.db');
        return [
          await database.first('SELECT count(*) AS goods, min(length(text)) AS shortest FROM goods'),
          await database.first('PRAGMA integrity_check'),
        ];
      });
      // The shortest text still having 3000 characters shows that no row was cut, and the
      // integrity check covers the file's structure.
      assert.deepEqual(stored, [{ goods: 200, shortest: 3000 }, { integrity_check: 'ok' }]);
    },
  },
];

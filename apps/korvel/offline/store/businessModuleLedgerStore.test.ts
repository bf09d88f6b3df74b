import * as sqlite from '@/platform/sqlite';
import { openDatabase } from '@/platform/sqlite';
import { businessModuleLedgerStore as ledger } from './businessModuleLedgerStore';
import { registeredStores } from './storeRegistry';

const sales = { module: 'commerce', businessId: 'b1', branchId: 'main', dataset: 'sales' };
const sale = (id: string, createdAt = '2026-03-02T08:00:00Z', more: object = {}) => ({
  id,
  createdAt,
  ...more,
});
const ids = (records: readonly { id: string }[]) => records.map(({ id }) => id);

test('paging loses and repeats nothing among records of one moment, nor at a damaged one', async () => {
  await ledger.upsert(sales, [
    sale('old', '2026-03-01T08:00:00Z'),
    ...['a', 'b', 'c', 'd'].map((id) => sale(id)),
  ]);
  await (await openDatabase('business-module-projections.db')).run(
    "UPDATE ledger_rows SET value = '{broken' WHERE entity_id = 'c'",
  );
  const pages: string[][] = [];
  let after: string | null = null;
  do {
    const page: Awaited<ReturnType<typeof ledger.pageAfter>> = await ledger.pageAfter(sales, {
      limit: 2,
      after,
    });
    pages.push(ids(page.rows));
    after = page.nextCursor;
  } while (after);
  expect(pages).toEqual([['d'], ['b', 'a'], ['old']]);
  expect(ids(await ledger.page(sales, { limit: 0 }))).toEqual(['d']);
  expect(ids(await ledger.page(sales, { limit: 2, offset: 3 }))).toEqual(['a', 'old']);
  expect(ids((await ledger.pageAfter(sales, { after: '{"foreign":1}', limit: 1 })).rows)).toEqual(['d']);
});

test('a record written again replaces its filters too, and each scope has its own', async () => {
  const market = { ...sales, branchId: 'market' };
  await ledger.upsert(sales, [sale('a', undefined, { status: 'paid', customerId: 'nena' })]);
  await ledger.upsert(market, [sale('a', undefined, { status: 'paid' })]);
  await ledger.upsert(sales, [sale('a', undefined, { status: 'voided' })]);
  expect(await ledger.page(sales, { status: 'paid' })).toEqual([]);
  expect(await ledger.page(sales, { customerId: 'nena' })).toEqual([]);
  expect(ids(await ledger.page(sales, { status: 'voided' }))).toEqual(['a']);
  expect(ids(await ledger.page(market, { status: 'paid' }))).toEqual(['a']);
});

test('a receipt is found however its number is typed', async () => {
  const record = sale('a', undefined, { receiptNumber: 'RCP-12-A', transactionNumber: 'TX-7' });
  await ledger.upsert(sales, [record]);
  for (const typed of ['RCP-12-A', ' rcp 12 a', 'tx7']) {
    expect(await ledger.findByReference(sales, typed)).toEqual(record);
  }
  for (const typed of ['', ' - ', 'rcp-12']) expect(await ledger.findByReference(sales, typed)).toBeNull();
});

test('a record without a time takes its whole call back', async () => {
  const broken = { id: 'b' } as unknown as ReturnType<typeof sale>;
  await expect(ledger.upsert(sales, [sale('a'), broken])).rejects.toThrow();
  expect(await ledger.page(sales)).toEqual([]);
});

test('a file that cannot be opened fails the call, and has every record when it opens again', async () => {
  await ledger.upsert(sales, [sale('a')]);
  const [store] = registeredStores().filter(({ name }) => name === 'ledger');
  store?.forget?.();
  const open = jest
    .spyOn(sqlite, 'openDatabase')
    .mockRejectedValue(new Error('unable to open database file'));
  await expect(ledger.upsert(sales, [sale('b')])).rejects.toThrow('unable to open database file');
  await expect(ledger.page(sales)).rejects.toThrow('unable to open database file');
  open.mockRestore();
  await ledger.upsert(sales, [sale('b')]);
  expect(ids(await ledger.page(sales))).toEqual(['b', 'a']);
});

test('resetting a branch empties its scopes alone; a copy brings all back', async () => {
  const scopes = [sales, { ...sales, dataset: 'sales_refunds' }, { ...sales, branchId: 'main:2' }];
  for (const scope of scopes) await ledger.upsert(scope, [sale('a', undefined, { receiptNumber: 'R1' })]);
  const found = async () => Promise.all(scopes.map(async (scope) => (await ledger.page(scope)).length));
  const [store] = registeredStores().filter(({ name }) => name === 'ledger');
  const copy = await store?.copyOut?.();
  await store?.empty({ businessId: 'b1', branchId: 'main' });
  expect(await found()).toEqual([0, 0, 1]);
  await store?.putBack?.(copy?.rows ?? []);
  expect(await found()).toEqual([1, 1, 1]);
  expect(await ledger.findByReference(sales, 'r1')).not.toBeNull();
});

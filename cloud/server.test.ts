/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openShop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

test('records, accounts and keys outlive the server, even one that was killed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'korvel-data-'));
  const first = await TestCloud.start(folder);
  const shop = await openShop(first, 'Tindahan');
  const { data } = await shop.device.auth.getSession();
  // The first server is still running, so this start has to be refused. After the kill below the
  // same call succeeds, which shows that a dead server keeps no hold on the folder.
  await expect(TestCloud.start(folder)).rejects.toThrow('Another local cloud already uses');
  // SIGKILL leaves the process no time to tidy up or write anything more, so the second start
  // finds only what was already on disk.
  await first.stop('SIGKILL');

  const second = await TestCloud.start(folder);
  expect(second.anonKey).toBe(first.anonKey);
  const device = second.device();
  // The session is spread last, so its own tokens replace the two placeholders, which are there
  // for the type. Those tokens come from the first server, and the second has to accept them.
  const session = { access_token: '', refresh_token: '', ...data.session };
  expect((await device.auth.setSession(session)).error).toBeNull();
  const read = await device.from('korvel_businesses').select('business_name').single();
  expect(read.data).toEqual({ business_name: 'Tindahan' });
  await second.stop();
  rmSync(folder, { recursive: true, force: true });
});

test('records outlive migrations that were written anew', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'korvel-data-'));
  const before = await TestCloud.start(folder);
  const { business, branch, user, device } = await openShop(before, 'Tindahan');
  // Bytes that a copy made as text could spoil: a zero, a line feed, a backslash and one that is
  // not valid UTF-8. In hex they are 00, 0a, 5c and ff, as expected below.
  const picture = new Blob([new Uint8Array([0, 10, 92, 255])], { type: 'image/png' });
  await device.storage.from('korvel-public-media').upload(`${business}/logo.png`, picture);
  // An earlier version had a column that is gone, and one elsewhere in its table.
  await before.sql('alter table public.korvel_branches add column floor integer');
  // Dropping the column and adding it again moves it to the end of the table, so rows carried over
  // by position would land in the wrong columns. The default fills the existing branch with a
  // value that can be recognised later.
  await before.sql('alter table public.korvel_branches drop column status cascade');
  await before.sql(`alter table public.korvel_branches add column status text not null default 'closed'`);
  // What the database remembers of its migrations now differs from the migrations themselves,
  // which makes the next start treat them as rewritten.
  await before.sql(`update supabase_migrations.schema_migrations set statements = '{"select 1"}'`);
  const count =
    'select (select count(*) from korvel.changes) as changes, version from korvel.dataset_versions';
  const told = await before.sql(count);
  await before.stop();

  const cloud = await TestCloud.start(folder);
  expect(await cloud.sql('select id, status from public.korvel_branches')).toEqual([
    { id: branch, status: 'closed' },
  ]);
  expect(await cloud.sql('select id from auth.users')).toEqual([{ id: user }]);
  expect(await cloud.sql('select bytes::text from local.blobs')).toEqual([{ bytes: '\\x000a5cff' }]);
  // Nothing is news to a device that was there before.
  expect(await cloud.sql(count)).toEqual(told);
  await cloud.stop();
  rmSync(folder, { recursive: true, force: true });
});

test('requests fail the way a test asks for', async () => {
  const cloud = await TestCloud.start();
  const { device, business } = await openShop(cloud);
  const branches = () => device.from('korvel_branches').select('branch_name');

  await cloud.set({ faults: [{ on: 'korvel_branches', status: 503, message: 'Busy', times: 1 }] });
  // Without retry(false) the client may repeat the request by itself, use up the single fault and
  // hide it behind a good answer.
  expect((await branches().retry(false)).error?.message).toBe('Busy');
  expect((await branches()).data).toHaveLength(1);

  // The work is done, and nobody hears of it.
  await cloud.set({ faults: [{ on: 'korvel_businesses', outcome: 'lose the answer', times: 1 }] });
  // Nothing is sent yet: the query goes out when it is awaited on the next line.
  const change = device.from('korvel_businesses').update({ currency: 'USD' }).eq('id', business);
  expect((await change).error?.message).toMatch('fetch failed');
  expect((await device.from('korvel_businesses').select('currency').single()).data).toEqual({
    currency: 'USD',
  });

  await cloud.set({ delayMs: 300 });
  const start = Date.now();
  await branches();
  // Ten milliseconds of slack, as timers and the clock need not agree exactly.
  expect(Date.now() - start).toBeGreaterThanOrEqual(290);

  await cloud.set({ offline: true });
  expect((await branches().retry(false)).error?.message).toMatch('fetch failed');
  await cloud.calm();
  expect((await branches()).error).toBeNull();
  // The cast gets an unknown name past the type checker, so that the refusal at run time is what
  // is tested.
  await expect(cloud.set({ slow: true } as never)).rejects.toThrow('There is no switch "slow"');
  await cloud.stop();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let shop: Shop;
let secondBranch: string;

beforeAll(async () => {
  cloud = await TestCloud.start();
});
afterAll(() => cloud.stop());
beforeEach(async () => {
  shop = await openShop(cloud);
  secondBranch = randomUUID();
  await cloud.sql(
    `insert into public.korvel_branches (id, business_id, branch_name)
     values ('${secondBranch}', '${shop.business}', 'Second')`,
  );
});

const scope = (branch = shop.branch) => ({
  p_business_id: shop.business,
  p_branch_id: branch,
  p_module: 'cafe',
});

async function heads(branch?: string): Promise<Record<string, number>> {
  const { data } = await shop.device.rpc('business_module_sync_token', scope(branch)).throwOnError();
  return Object.fromEntries(
    data.datasets.map((head: { dataset: string; version: number }) => [head.dataset, head.version]),
  );
}

async function changes(after: number, branch?: string, limit = 500) {
  const { data } = await shop.device
    .rpc('business_module_pull_changes', {
      ...scope(branch),
      p_dataset: 'bills',
      p_after: after,
      p_limit: limit,
    })
    .throwOnError();
  const seen = data.changes.map(
    (change: { operation: string; localId: string; record?: { amount: number } }) =>
      `${change.operation} ${change.localId} ${change.record?.amount ?? '-'}`,
  );
  return { seen, next: data.nextCursor as number, more: data.hasMore as boolean };
}

const bill = (localId: string, amount: number, branch = shop.branch) => ({
  business_id: shop.business,
  branch_id: branch,
  local_id: localId,
  name: localId,
  amount,
});

test('a device pages through the changes since its last version, each record in its latest state', async () => {
  const bills = shop.device.from('korvel_bills');
  await bills.insert([bill('a', 1), bill('b', 2), bill('c', 3)]).throwOnError();
  const first = await changes(0, undefined, 2);
  expect(first.seen).toHaveLength(2);
  expect(first.more).toBe(true);
  // Changed between two pages: it comes again, at its new place.
  await bills.update({ amount: 10 }).eq('local_id', 'a').eq('business_id', shop.business).throwOnError();
  await bills.delete().eq('local_id', 'b').eq('business_id', shop.business).throwOnError();
  const rest = await changes(first.next);
  expect(rest.seen.slice(-2)).toEqual(['UPDATE a 10', 'DELETE b -']);
  expect(new Set([...first.seen, ...rest.seen].map((change) => change.split(' ')[1]))).toEqual(
    new Set(['a', 'b', 'c']),
  );
  expect(await heads()).toMatchObject({ bills: rest.next });
  expect((await changes(rest.next)).seen).toEqual([]);

  const { data } = await shop.device.rpc('business_module_bootstrap_snapshot', {
    ...scope(),
    p_dataset: 'bills',
    p_after: '',
    p_limit: 500,
  });
  expect(data.hasMore).toBe(false);
  expect(data.records.map(({ record }: { record: { name: string } }) => record.name).sort()).toEqual([
    'a',
    'c',
  ]);
});

test('a new device gets what its till needs first, then the newest of the history, and the rest when there is time', async () => {
  const place = `'${shop.business}', '${shop.branch}'`;
  const add = (customer: string, id: string) =>
    cloud.sql(`insert into korvel_customers (id, business_id, branch_id, customer_name, created_at)
      values ('${id}', ${place}, '${customer}', now())`);
  const [first, second] = [randomUUID(), randomUUID()].sort() as [string, string];
  await add('Nena', second);
  for (const title of ['first', 'second', 'third']) {
    await cloud.sql(`insert into korvel_customer_events (id, business_id, branch_id, customer_id, type, title, created_at)
      values ('${randomUUID()}', ${place}, '${randomUUID()}', 'note', '${title}', now())`);
  }
  await add('Ana', first);
  const pages: string[] = [];
  for (let [next, isMore] = ['', true]; isMore; ) {
    const asked = { ...scope(), p_dataset: 'customers', p_after: next, p_limit: 1 };
    const { data } = await shop.device.rpc('business_module_bootstrap_snapshot', asked).throwOnError();
    const [{ record }] = data.records;
    pages.push(`${record.customer_name ?? record.title}${data.canWait ? ', the rest can wait' : ''}`);
    [next, isMore] = [data.nextCursor, data.hasMore];
  }
  expect(pages).toEqual(['Ana', 'Nena', 'third, the rest can wait', 'second, the rest can wait', 'first']);
});

test('a device that joins while others work has in the end what the cloud has', async () => {
  const bills = () => shop.device.from('korvel_bills');
  const change = (localId: string) =>
    shop.device
      .from('korvel_bills')
      .update({ amount: 99 })
      .eq('business_id', shop.business)
      .eq('local_id', localId);
  const remove = (localId: string) =>
    bills().delete().eq('business_id', shop.business).eq('local_id', localId);
  const letters = [...'bcdefghijkl'];
  await bills()
    .insert(letters.map((localId, index) => bill(localId, index)))
    .throwOnError();
  const { bills: begun = 0 } = await heads();
  // Each change comes when the reading has reached about the middle of the letters: some lie behind it, some
  // before it.
  const meanwhile = [
    () => bills().insert([bill('a', 20), bill('z', 21)]),
    () => change('b'),
    () => change('k'),
    () => remove('c'),
    () => remove('l'),
  ];
  const held = new Map<string, number>();
  // Reads like a device that began when records came by their versions.
  for (let [next, isMore] = [`0:${begun - 3}`, true]; isMore; ) {
    const asked = { ...scope(), p_dataset: 'bills', p_after: next, p_limit: 2 };
    const { data } = await shop.device.rpc('business_module_bootstrap_snapshot', asked).throwOnError();
    for (const { record } of data.records) held.set(record.local_id, record.amount);
    [next, isMore] = [data.nextCursor, data.hasMore];
    if (held.size >= 4) await meanwhile.shift()?.().throwOnError();
  }
  expect(meanwhile).toEqual([]);
  for (const seen of (await changes(begun)).seen) {
    const [operation, localId = '', amount] = seen.split(' ');
    if (operation === 'DELETE') held.delete(localId);
    else held.set(localId, Number(amount));
  }
  const { data: there } = await bills()
    .select('local_id, amount')
    .eq('business_id', shop.business)
    .throwOnError();
  expect(new Map([...held].sort())).toEqual(
    new Map(there.map(({ local_id, amount }) => [local_id, amount] as const).sort()),
  );
  expect(held.size).toBe(11);
});

test('a page ends where it gets heavy, and the next one goes on from there', async () => {
  const heavy = (localId: string) => ({ ...bill(localId, 1), name: 'x'.repeat(1_500_000) });
  await shop.device
    .from('korvel_bills')
    .insert([heavy('a'), heavy('b'), heavy('c')])
    .throwOnError();
  const first = await changes(0);
  expect([first.seen.length, first.more]).toEqual([2, true]);
  const rest = await changes(first.next);
  expect([rest.seen.length, rest.more]).toEqual([1, false]);
});

test('a branch hears of its own records, and of one that leaves it', async () => {
  await shop.device
    .from('korvel_bills')
    .insert([bill('a', 1), bill('z', 9, secondBranch)])
    .throwOnError();
  expect((await changes(0)).seen).toEqual(['INSERT a 1']);
  const { next } = await changes(0, secondBranch);
  await shop.device
    .from('korvel_bills')
    .update({ branch_id: secondBranch })
    .eq('local_id', 'a')
    .throwOnError();
  expect((await changes(next)).seen).toEqual(['DELETE a -']);
  expect((await changes(next, secondBranch)).seen).toEqual(['UPDATE a 1']);
  // Somebody who works in the second asks for the first.
  const elsewhere = await hire(cloud, { ...shop, branch: secondBranch }, 'branch_sales_manager');
  const asked = { ...scope(), p_dataset: 'bills', p_after: 0 };
  expect((await elsewhere.device.rpc('business_module_pull_changes', asked)).data.changes).toEqual([]);
});

test('a business can be deleted with all its records', async () => {
  await shop.device.from('korvel_bills').insert(bill('a', 1)).throwOnError();
  await cloud.sql(`delete from public.korvel_businesses where id = '${shop.business}'`);
  expect(await cloud.sql(`select from korvel.changes where business_id = '${shop.business}'`)).toEqual([]);
});

test('devices that subscribe to the heads hear at once, also after the connection broke', async () => {
  const heard: number[] = [];
  let joined = 0;
  const until = async (condition: () => boolean) => {
    while (!condition()) await new Promise((resolve) => setTimeout(resolve, 20));
  };
  shop.device
    .channel('heads')
    .on(
      'postgres_changes',
      {
        event: '*',
        schema: 'public',
        table: 'business_module_sync_heads',
        filter: `business_id=eq.${shop.business}`,
      },
      ({ new: head }) => heard.push((head as { version: number }).version),
    )
    .subscribe((status) => {
      if (status === 'SUBSCRIBED') joined += 1;
    });
  await until(() => joined === 1);
  await shop.device
    .from('korvel_bills')
    .insert([bill('a', 1), bill('b', 2)])
    .throwOnError();
  await until(() => heard.length === 1);
  await cloud.dropSockets();
  await until(() => joined === 2);
  await shop.device.from('korvel_bills').insert(bill('c', 3)).throwOnError();
  await until(() => heard.length === 2);
  expect(heard).toEqual([2, 3]);
});

test('a subscription to what is not announced is refused', async () => {
  const answerTo = (interest: { table: string; filter?: string }) =>
    new Promise((resolve) => {
      shop.device
        .channel(JSON.stringify(interest))
        .on('postgres_changes', { event: '*', schema: 'public', ...interest }, () => {})
        .on('system', {}, ({ status }) => resolve(status))
        .subscribe();
    });
  expect(await answerTo({ table: 'korvel_bills', filter: `business_id=eq.${shop.business}` })).toBe('ok');
  expect(await answerTo({ table: 'korvel_nothing' })).toBe('error');
  expect(await answerTo({ table: 'korvel_bills', filter: 'nothing=eq.1' })).toBe('error');
  expect(await answerTo({ table: 'korvel_bills', filter: 'name=like.x' })).toBe('error');
});

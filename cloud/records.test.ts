/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { SupabaseClient } from '@supabase/supabase-js';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let shop: Shop;
beforeAll(async () => {
  cloud = await TestCloud.start();
  shop = await openShop(cloud);
});
afterAll(() => cloud.stop());

const bill = (name: string, more: Record<string, unknown> = {}) => ({
  business_id: shop.business,
  branch_id: shop.branch,
  local_id: name,
  name,
  ...more,
});

describe('reading', () => {
  beforeAll(async () => {
    await shop.device
      .from('korvel_bills')
      .insert([
        bill('Rent', { amount: 15000, due_date: '2026-01-05', notes: null, metadata: { category: 'Place' } }),
        bill('Water, "Maynilad"', { amount: 820.5, due_date: null, notes: 'paid (cash)', metadata: {} }),
        bill('Light', {
          amount: 4300,
          due_date: '2026-01-20',
          notes: '100%',
          metadata: { category: 'Power' },
        }),
      ])
      .throwOnError();
  });

  const bills = (device: SupabaseClient) => device.from('korvel_bills').select('name');
  type Select = ReturnType<typeof bills>;
  const [rent, water, light] = ['Rent', 'Water, "Maynilad"', 'Light'];

  test.each<[string, (query: Select) => PromiseLike<{ data: unknown }>, string[]]>([
    ['equality', (query) => query.eq('name', water), [water]],
    ['inequality', (query) => query.neq('name', water).order('name'), [light, rent]],
    [
      'a list with commas and quotes',
      (query) => query.in('name', [water, rent]).order('amount'),
      [water, rent],
    ],
    ['null', (query) => query.is('due_date', null), [water]],
    ['not null', (query) => query.not('notes', 'is', null).order('amount'), [water, light]],
    ['bounds', (query) => query.gt('amount', 820.5).lte('amount', 15000).order('amount'), [light, rent]],
    ['a pattern', (query) => query.ilike('name', '%MAYNI%'), [water]],
    [
      'or',
      (query) => query.or('amount.lt.1000,and(name.eq.Rent,notes.is.null)').order('amount'),
      [water, rent],
    ],
    ['or with a quoted value', (query) => query.or('notes.eq."paid (cash)",name.eq.x'), [water]],
    ['a field inside JSON', (query) => query.eq('metadata->>category', 'Power'), [light]],
    [
      'empty values last',
      (query) => query.order('due_date', { ascending: false, nullsFirst: false }),
      [light, rent, water],
    ],
    ['a range', (query) => query.order('amount').range(1, 2), [light, rent]],
  ])('%s', async (_, ask, expected) => {
    const { data } = await ask(bills(shop.device));
    expect((data as Array<{ name: string }>).map(({ name }) => name)).toEqual(expected);
  });

  test('counts all while it sends a page', async () => {
    const { data, count } = await shop.device
      .from('korvel_bills')
      .select('name', { count: 'exact' })
      .order('amount')
      .limit(1);
    expect([data, count]).toEqual([[{ name: water }], 3]);
  });

  test('nested rows, with and without a condition on them', async () => {
    const business = shop.device
      .from('korvel_businesses')
      .select('business_name, branches:korvel_branches!inner(branch_name, korvel_users(role_id))');
    expect((await business.eq('branches.branch_name', 'Kapihan')).data).toEqual([
      {
        business_name: 'Kapihan',
        branches: [{ branch_name: 'Kapihan', korvel_users: [{ role_id: 'owner' }] }],
      },
    ]);
    expect((await business.eq('branches.branch_name', 'Nowhere')).data).toEqual([]);
  });
});

test('what the hosted service refuses is refused in its words', async () => {
  const { device } = shop;
  const one = () => device.from('korvel_bills').select('name').eq('name', 'no such bill');
  const asked = await Promise.all([
    device.from('korvel_nothing').select(),
    device.from('korvel_bills').select('nothing'),
    device.from('korvel_bills').select('*, korvel_support_messages(*)'),
    device.from('korvel_bills').insert({ ...bill('x'), nothing: 1 }),
    device.from('korvel_bills').select().filter('name', 'resembles', 'x'),
    device.from('korvel_bills').select().eq('id', 'no uuid'),
    device.rpc('korvel_nothing', { p_one: 1 }),
    one().single(),
    device.from('korvel_bills').delete(),
    device
      .from('korvel_bills')
      .insert(bill('Nobody', { business_id: randomUUID(), branch_id: randomUUID() })),
    device.from('korvel_bills').insert([bill('Twice'), bill('Twice')]),
    device.schema('korvel').from('changes').select(),
    device.from('korvel_bills').select('name', { count: 'exact' }).range(100, 109),
    cloud.device().from('korvel_bills').select(),
    cloud.device('no key').from('korvel_bills').select(),
  ]);
  expect(asked.map(({ status, error }) => [status, error?.code, error?.message])).toEqual([
    [404, 'PGRST205', "Could not find the table 'public.korvel_nothing' in the schema cache"],
    [400, '42703', 'column korvel_bills.nothing does not exist'],
    [400, 'PGRST200', expect.stringContaining('Could not find a relationship')],
    [400, 'PGRST204', "Could not find the 'nothing' column of 'korvel_bills' in the schema cache"],
    [400, 'PGRST100', expect.stringContaining('failed to parse filter')],
    [400, '22P02', 'invalid input syntax for type uuid: "no uuid"'],
    [404, 'PGRST202', 'Could not find the function public.korvel_nothing(p_one) in the schema cache'],
    [406, 'PGRST116', 'Cannot coerce the result to a single JSON object'],
    [400, '21000', 'DELETE requires a WHERE clause'],
    [403, '42501', 'new row violates row-level security policy for table "korvel_bills"'],
    [409, '23505', expect.stringContaining('duplicate key value')],
    [406, 'PGRST106', 'The schema must be one of the following: public'],
    [416, 'PGRST103', 'Requested range not satisfiable'],
    [401, '42501', 'permission denied for table korvel_bills'],
    [401, undefined, 'Invalid API key'],
  ]);
  expect((await one().maybeSingle()).error).toBeNull();
});

test('a second upload of a row changes it, or leaves it where that is asked', async () => {
  const key = { onConflict: 'business_id,branch_id,local_id' };
  const bills = shop.device.from('korvel_bills');
  await bills.upsert([bill('Gas', { amount: 900 }), bill('Ice', { amount: 50 })], key).throwOnError();
  await bills.upsert(bill('Gas', { amount: 950 }), key).throwOnError();
  await bills.upsert(bill('Gas', { amount: 1 }), { ...key, ignoreDuplicates: true }).throwOnError();
  const changed = await bills
    .update({ notes: 'tank' })
    .eq('local_id', 'Gas')
    .select('amount, notes')
    .single();
  expect(changed.data).toEqual({ amount: 950, notes: 'tank' });
  await bills.insert([]).throwOnError();
  await bills.update({}).eq('local_id', 'Gas').throwOnError();
  const gone = await bills.delete().in('local_id', ['Gas', 'Ice']).select('local_id');
  expect(gone.data).toHaveLength(2);
});

test('who only watches the business reads, and changes no record of it', async () => {
  const monitor = await hire(cloud, shop, 'owner_monitor');
  expect((await monitor.device.from('korvel_bills').select('name').limit(1)).data).toHaveLength(1);
  const changed = await monitor.device
    .from('korvel_bills')
    .update({ amount: 1 })
    .eq('business_id', shop.business)
    .select('name');
  expect(changed.data).toEqual([]);
  const cashier = await hire(cloud, shop, 'cashier');
  const rename = { p_business_id: shop.business, p_business_name: 'Mine', p_business_vertical: null };
  expect((await cashier.device.rpc('korvel_update_business_public_identity', rename)).error?.code).toBe(
    '42501',
  );
});

test('an owner gets a second business by a new id, and an existing one back by its own', async () => {
  const names = {
    p_business_name: 'Sari-sari',
    p_branch_name: '',
    p_currency: '',
    p_timezone: '',
    p_full_name: '',
  };
  const ids = { p_business_id: randomUUID(), p_branch_id: randomUUID(), p_user_id: randomUUID() };
  const create = () => shop.device.rpc('korvel_bootstrap_owner_v2', { ...names, ...ids });
  const answers = (await Promise.all([create(), create()])).map(({ data }) => data);
  const workspace = { business_id: ids.p_business_id, branch_id: ids.p_branch_id, user_id: ids.p_user_id };
  expect(answers).toEqual([
    { ...workspace, created: true },
    { ...workspace, created: false },
  ]);
  const oldest = await shop.device.rpc('korvel_bootstrap_owner', names);
  expect(oldest.data).toMatchObject({ business_id: shop.business, created: false });
});

test("a branch's day begins at midnight in Manila, also for a sale without the time of its payment", async () => {
  await cloud.sql(`insert into public.korvel_transactions (business_id, branch_id, total, created_at, completed_at)
    select '${shop.business}', '${shop.branch}', total, created_at::timestamptz, completed_at::timestamptz
    from (values (1, '2026-03-01T15:59:59Z', null), (10, '2026-03-01T16:00:00Z', null),
      (100, '2026-03-01T09:00:00Z', '2026-03-02T15:59:59Z')) sale(total, created_at, completed_at)`);
  const day = { p_business_id: shop.business, p_branch_id: shop.branch, p_business_date: '2026-03-02' };
  expect((await shop.device.rpc('korvel_monitor_branch_summary', day)).data).toMatchObject({
    grossSales: 110,
    transactionCount: 2,
  });
});

describe('pictures', () => {
  const picture = new Blob([new Uint8Array([137, 80, 78, 71])], { type: 'image/png' });
  const media = (device: SupabaseClient) => device.storage.from('korvel-public-media');

  test('a business publishes its own, and the whole world sees them', async () => {
    const path = `${shop.business}/${shop.branch}/profile/receipt-logo.png`;
    const bytes = new Uint8Array([1, 2, 3]);
    expect((await media(shop.device).upload(path, picture, { upsert: true })).error).toBeNull();
    const again = { contentType: 'image/png', upsert: true, cacheControl: '3600' };
    expect((await media(shop.device).upload(path, bytes, again)).data?.path).toBe(path);
    const shown = await fetch(`${media(shop.device).getPublicUrl(path).data.publicUrl}?v=1`);
    expect(shown.headers.get('content-type')).toBe('image/png');
    expect([...new Uint8Array(await shown.arrayBuffer())]).toEqual([...bytes]);

    const signed = await media(shop.device).createSignedUrl(path, 60);
    expect((await fetch(signed.data?.signedUrl ?? '')).status).toBe(200);
    expect((await fetch(`${signed.data?.signedUrl}x`)).status).toBe(400);

    for (const { device } of [await openShop(cloud), await hire(cloud, shop, 'cashier')]) {
      expect((await media(device).upload(path, picture, { upsert: true })).error).toMatchObject({
        message: expect.stringContaining('row-level security'),
      });
      expect((await media(device).remove([path])).data).toEqual([]);
    }
    expect((await media(shop.device).remove([path])).data).toHaveLength(1);
  });

  test('no other file is taken, and none at all when the storage is full', async () => {
    const path = `${shop.business}/page`;
    const page = new Blob(['<script>'], { type: 'text/html' });
    expect((await media(shop.device).upload(path, page)).error?.message).toMatch('not supported');
    await cloud.set({ storageFull: true });
    expect((await media(shop.device).upload(path, picture)).error?.message).toMatch('full');
    await cloud.calm();
  });
});

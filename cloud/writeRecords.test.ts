/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let shop: Shop;
beforeAll(async () => {
  cloud = await TestCloud.start();
  await cloud.sql(`select korvel.sync_table('korvel_bills', '{payables}')`);
  shop = await openShop(cloud);
});
afterAll(() => cloud?.stop());

interface Sent {
  id: string;
  changes?: Record<string, unknown>;
  removed?: true;
}

const write = ({ device, business }: Shop, records: Sent[], table = 'korvel_bills') =>
  device.rpc('korvel_write_records', { p_business_id: business, p_table: table, p_records: records });

const bill = (name: string, more = {}): Sent => ({
  id: randomUUID(),
  changes: { branch_id: shop.branch, name, ...more },
});

const stored = async ({ id }: Sent) =>
  (await shop.device.from('korvel_bills').select().eq('id', id).maybeSingle().throwOnError()).data;

test('a change made on an old copy keeps what others changed since', async () => {
  const [rent, light, water] = [
    bill('Rent', { amount: 100 }),
    bill('Light', { notes: 'May' }),
    bill('Water'),
  ];
  await write(shop, [rent, light]).throwOnError();
  await write(shop, [{ id: rent.id, changes: { amount: 120 } }]).throwOnError();
  await write(shop, [
    { id: light.id, removed: true },
    { id: rent.id, changes: { notes: 'late', updated_at: '2099-01-01T00:00:00Z' } },
    water,
  ]).throwOnError();
  const kept = await stored(rent);
  expect(kept).toMatchObject({ business_id: shop.business, name: 'Rent', amount: 120, notes: 'late' });
  expect(Date.parse(kept.updated_at)).toBeLessThanOrEqual(Date.now());
  // What was not sent has the table's own value.
  expect(await stored(water)).toMatchObject({ amount: 0, metadata: {}, notes: null });
  expect(await stored(light)).toBeNull();
});

test('an upload that is repeated after its answer was lost tells nobody of a change', async () => {
  const records = [
    bill('Gas', { updated_at: '2026-01-01T00:00:00Z' }),
    { id: randomUUID(), removed: true } as const,
  ];
  await write(shop, records).throwOnError();
  const versions = () => cloud.sql('select version from korvel.changes order by version');
  const before = await versions();
  await write(shop, records).throwOnError();
  expect(await versions()).toEqual(before);
});

test('nobody writes what is not theirs, and a batch is written whole or not at all', async () => {
  const other = await openShop(cloud);
  const monitor = await hire(cloud, shop, 'owner_monitor');
  const rent = bill('Rent');
  await write(shop, [rent]).throwOnError();
  const fresh = bill('Fresh');
  const change = { id: rent.id, changes: { amount: 1 } };
  // Works in both businesses, and would move a record from one to the other.
  const inBoth = await hire(cloud, shop, 'branch_sales_manager');
  await cloud.sql(`insert into public.korvel_users (auth_user_id, business_id, branch_id, role_id)
    values ('${inBoth.user}', '${other.business}', '${other.branch}', 'branch_sales_manager')`);
  const refusals: Array<[string, Shop, Sent[], string?]> = [
    ['42501', other, [change]],
    ['42501', other, [{ id: rent.id, removed: true }]],
    ['42501', other, [{ id: rent.id, changes: { ...rent.changes, branch_id: other.branch } }]],
    ['42501', { ...other, business: shop.business }, [change]],
    ['42501', { ...other, business: shop.business }, [bill('Planted')]],
    ['42501', { ...inBoth, business: other.business }, [change]],
    ['42501', { ...inBoth, business: other.business }, [{ id: rent.id, removed: true }]],
    ['42501', monitor, [change]],
    ['42501', monitor, [{ id: rent.id, removed: true }]],
    ['42501', shop, [fresh], 'korvel_users'],
    ['42703', shop, [fresh, bill('x', { 'amount" = 1 --': 1 })]],
    ['22023', shop, [fresh, fresh]],
  ];
  for (const [code, who, records, table] of refusals) {
    const { error } = await write(who, records, table);
    expect([records, error?.code]).toEqual([records, code]);
  }
  expect([await stored(rent), await stored(fresh)]).toEqual([expect.objectContaining({ amount: 0 }), null]);
});

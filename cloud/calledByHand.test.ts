/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

let cloud: TestCloud;
let owner: Shop;
let cashier: Shop;

beforeAll(async () => {
  cloud = await TestCloud.start();
  owner = await openShop(cloud, 'Tindahan ni Nena');
  cashier = await hire(cloud, owner, 'cashier');
});
afterAll(() => cloud.stop());

const now = () => new Date().toISOString();
const add = async ({ device, business, branch }: Shop, table: string, row: object) => {
  const id = randomUUID();
  const { error } = await device.from(table).insert({ id, business_id: business, branch_id: branch, ...row });
  return { id, code: error?.code };
};
const openAccount = async (shop: Shop, charged: number) => {
  const { id: customer_id } = await add(shop, 'korvel_customers', { customer_name: 'Nena' });
  const of = { customer_id, created_at: now() };
  const { id: credit_account_id } = await add(shop, 'korvel_credit_accounts', { ...of, credit_limit: 5000 });
  const line = { ...of, credit_account_id, description: 'Rice' };
  const charge = await add(shop, 'korvel_credit_transactions', { ...line, type: 'charge', amount: charged });
  return { line, charge: charge.id, account: credit_account_id };
};
const owedOn = async (account: string) =>
  (
    await cloud.sql<{ owed: string }>(
      `select korvel.owed_on(account)::text as owed from korvel_credit_accounts account where id = '${account}'`,
    )
  )[0]?.owed;

test('a debt stays what it is, whatever id its lines are given and from wherever somebody pays', async () => {
  const nena = await openAccount(owner, 400);
  const rename = ({ device }: Shop, id: string, changes: object) =>
    device
      .from('korvel_credit_transactions')
      .update({ id: randomUUID(), ...changes })
      .eq('id', id);
  await rename(cashier, nena.charge, { amount: 1 });
  const back = { ...nena.line, type: 'return', amount: 0, created_by: owner.user };
  const { id: returned } = await add(cashier, 'korvel_credit_transactions', back);
  expect(
    await cloud.sql(
      `select sent_by ->> 'id' as sender from korvel_credit_transactions where id = '${returned}'`,
    ),
  ).toEqual([{ sender: cashier.user }]);

  const elsewhere = await openShop(cloud, 'Opened to cheat');
  const { line } = await openAccount(elsewhere, 400);
  const payment = { ...line, type: 'payment', amount: 400 };
  const { id } = await add(elsewhere, 'korvel_credit_transactions', payment);
  await rename(elsewhere, id, { credit_account_id: nena.account });

  const branch = randomUUID();
  await cloud.sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${branch}', '${owner.business}', 'Second')`,
  );
  const nextDoor = await hire(cloud, { ...owner, branch }, 'cashier');
  await add(nextDoor, 'korvel_credit_transactions', { ...payment, ...nena.line });
  expect(await owedOn(nena.account)).toBe('400');
});

test('"NaN" is no number of points, pesos or goods', async () => {
  const { line, account } = await openAccount(owner, 50);
  const { customer_id, created_at } = line;
  const payment = { ...line, type: 'payment', amount: 'NaN' };
  expect((await add(cashier, 'korvel_credit_transactions', payment)).code).toBe('23514');
  const points = { customer_id, created_at, action: 'earned', points_delta: 'NaN' };
  expect((await add(cashier, 'korvel_loyalty_entries', points)).code).toBe('23514');
  expect(await owedOn(account)).toBe('50');

  const productId = randomUUID();
  const place = { businessId: owner.business, branchId: owner.branch, productId };
  const move = async (changes: object) => {
    const movement = {
      ...place,
      id: randomUUID(),
      type: 'stock_in',
      quantityDelta: 7,
      createdAt: now(),
      ...changes,
    };
    const { data } = await cashier.device.rpc('korvel_record_stock', { p_movements: [movement] });
    return [data.failures.length, data.levels[0]?.current_stock];
  };
  expect(await move({ createdBy: owner.user })).toEqual([0, 7]);
  const [received] = await cloud.sql(
    `select record_payload #>> '{sentBy,id}' as sender from korvel_inventory_movements where product_id = '${productId}'`,
  );
  expect(received).toEqual({ sender: cashier.user });
  for (const changes of [
    { counted: 'NaN' },
    { meterDelta: 'NaN' },
    { lots: [{ lotId: 'a', quantityDelta: 'NaN' }] },
    { quantityDelta: 1e300 },
  ]) {
    expect(await move(changes)).toEqual([1, undefined]);
  }
  expect(await move({ type: 'stock_count', quantityDelta: -3, counted: 4, countedAt: now() })).toEqual([
    0, 4,
  ]);
});

test('a sale is not refunded because somebody says so without a true amount, or refunds another one', async () => {
  const id = randomUUID();
  const sale = {
    id,
    businessId: owner.business,
    branchId: owner.branch,
    receiptNumber: 'R1',
    idempotencyKey: id,
    status: 'completed',
    subtotal: 100,
    discountTotal: 0,
    taxTotal: 0,
    total: 100,
    items: [{ lineTotal: 100 }],
    payments: [{ method: 'cash', amount: 100 }],
    createdAt: now(),
  };
  const read = () =>
    cloud.sql(
      `select status, record_payload -> 'refundedTotal' as refunded from korvel_transactions
       where local_id = '${id}' and branch_id = '${owner.branch}'`,
    );
  const send = async ({ device }: Shop, changes: object, p_refunds: object[] = []) => {
    const p_transactions = [{ ...sale, ...changes, updatedAt: now() }];
    const { data } = await device.rpc('korvel_sync_pos_batch', { p_transactions, p_refunds }).throwOnError();
    expect(data.failures).toEqual([]);
    return read();
  };
  await send(cashier, {});
  for (const refundedTotal of ['NaN', 1e9, '']) {
    expect(await send(cashier, { refundedTotal })).toEqual([{ status: 'completed', refunded: null }]);
  }

  const branchId = randomUUID();
  await cloud.sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${branchId}', '${owner.business}', 'Third')`,
  );
  const nextDoor = await hire(cloud, { ...owner, branch: branchId }, 'cashier');
  const refund = { ...sale, branchId, transactionId: id, amount: 100, tenderAllocations: sale.payments };
  // Under the id of the sale here.
  expect(await send(nextDoor, { branchId, idempotencyKey: 'another' }, [refund])).toEqual([
    { status: 'completed', refunded: null },
  ]);
  expect(await send(cashier, { refundedTotal: 40 })).toEqual([
    { status: 'partially_refunded', refunded: 40 },
  ]);
});

test('whoever does payroll begins no later than the owner said, changes nothing on their own file, and cannot part from it to set what it is paid', async () => {
  const permissions = ['pos.use', 'payroll.edit', 'payroll.manage'];
  const role = {
    business_id: owner.business,
    branch_id: owner.branch,
    role_id: 'customer_service',
    permissions,
  };
  await owner.device.from('korvel_role_permission_overrides').insert(role).throwOnError();
  const clerk = await hire(cloud, owner, 'customer_service');
  const [own] = await cloud.sql<{ id: string }>(
    `select id from korvel_employees where user_account_id = '${clerk.user}'`,
  );
  const unlink = ({ device }: Shop) =>
    device
      .from('korvel_employees')
      .update({ user_account_id: null })
      .eq('id', own?.id ?? '');
  const beginLater = ({ device }: Shop) =>
    device
      .from('korvel_employees')
      .update({ shift_start: '10:00' })
      .eq('id', own?.id ?? '');
  expect((await beginLater(clerk)).error?.code).toBe('42501');
  expect((await beginLater(owner)).error).toBeNull();

  const warning = { kind: 'incident', employeeId: own?.id, title: 'Cash was missing' };
  const about = { updated_at: now(), record: warning };
  const { id } = await add(owner, 'korvel_hr_records', about);
  const record = { ...warning, title: 'Employee of the month' };
  await clerk.device.from('korvel_hr_records').update({ record }).eq('id', id);
  expect(await cloud.sql(`select record from korvel_hr_records where id = '${id}'`)).toEqual([
    { record: warning },
  ]);
  expect((await unlink(clerk)).error?.code).toBe('42501');
  expect((await unlink(owner)).error).toBeNull();
});

test('nobody sets their own pay where their e-mail alone says whose file it is', async () => {
  const manager = await hire(cloud, owner, 'branch_sales_manager');
  const email = (await manager.device.auth.getUser()).data.user?.email?.toUpperCase();
  await cloud.sql(`delete from korvel_employees where user_account_id = '${manager.user}'`);
  const { id } = await add(owner, 'korvel_employees', { full_name: 'Ben', role_id: 'cashier', email });
  const change = (changes: object) => manager.device.from('korvel_employees').update(changes).eq('id', id);
  expect((await change({ email: 'another@example.com' })).error?.code).toBe('42501');
  expect((await change({ shift_start: '11:00' })).error?.code).toBe('42501');
  expect((await change({ phone: '0917 123 4567' })).error).toBeNull();
  const pay = { id, business_id: owner.business, branch_id: owner.branch, updated_at: now() };
  const { error } = await manager.device.from('korvel_personnel_files').insert({ ...pay, record: {} });
  expect(error?.code).toBe('42501');
});

test('whoever may hire does not choose the PIN by which the owner lets sales be voided', async () => {
  const manager = await hire(cloud, owner, 'branch_sales_manager');
  const employee = { id: owner.branch, full_name: 'Nobody', role_id: 'cashier', pin_salt: 'salt' };
  expect((await add(manager, 'korvel_employees', employee)).code).toBe('42501');
  const { error } = await manager.device.rpc('korvel_set_quick_pins', {
    p_business_id: owner.business,
    p_pins: [{ holder: owner.branch, pin_salt: 'salt', pin_hash: 'hash' }],
  });
  expect(error?.code).toBe('42501');
});

test('new members have numbers of their own also after a number that was made up', async () => {
  const { line } = await openAccount(owner, 1);
  const { customer_id, created_at } = line;
  const join = (who: Shop) =>
    add(who, 'korvel_memberships', {
      customer_id,
      created_at,
      membership_id: 'PM-999999999999',
      status: 'active',
      starts_at: '2026-01-01',
    });
  for (const who of [cashier, owner, owner]) await join(who);
  const numbers = await cloud.sql(`select distinct membership_id from korvel_memberships`);
  expect(numbers).toHaveLength(3);
});

test('an order that no till could read is not taken in', async () => {
  const order = { lines: [{ id: 'cake' }], payments: [{ amount: 300 }], total: 800, readyAt: now() };
  const write = async (table: string, record: unknown) =>
    (await add(cashier, table, { record, updated_at: now() })).code;
  expect(await write('korvel_advance_orders', order)).toBeUndefined();
  expect(await write('korvel_operational_orders', order)).toBeUndefined();
  for (const [table, record] of [
    ['korvel_advance_orders', { ...order, lines: undefined }],
    ['korvel_advance_orders', { ...order, payments: [null] }],
    ['korvel_advance_orders', { ...order, payments: [{ amount: 'NaN' }] }],
    ['korvel_advance_orders', { ...order, total: null }],
    ['korvel_advance_orders', { ...order, readyAt: 'soon' }],
    ['korvel_operational_orders', { lines: [null] }],
    ['korvel_operational_orders', { lines: 'cake' }],
    ['korvel_preparation_tickets', { lineIds: 'cake' }],
  ] as const) {
    expect([record, await write(table, record)]).toEqual([record, '42501']);
  }
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { USUAL_CHOICES } from '@/apps/korvel/services/imports/fileImport';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/catalog/catalogKinds') as typeof import('@/apps/korvel/offline/catalog/catalogKinds')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/services/inventory/deleteGoods') as typeof import('@/apps/korvel/services/inventory/deleteGoods')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/settings/inventoryResetPinService') as typeof import('@/apps/korvel/services/settings/inventoryResetPinService')),
  ...(require('@/apps/korvel/services/settings/voidPinService') as typeof import('@/apps/korvel/services/settings/voidPinService')),
  ...(require('./setupImport') as typeof import('./setupImport')),
  ...(require('./setupImportService') as typeof import('./setupImportService')),
});

const all = ['catalogue', 'customers', 'employees', 'payroll'] as const;
const line = (cells: Record<string, string>) => ({ row: 2, cells });
const book = (price: string) => ({
  rows: {
    catalogue: [line({ product_name: 'Kape', retail_price: price, opening_stock: '50' })],
    customers: [line({ customer_name: 'Liza' })],
    employees: [
      line({
        full_name: 'Ben',
        base_rate: '600',
        app_access: 'yes',
        app_role: 'cashier',
        initial_pin: '1234',
      }),
    ],
    payroll: [],
  },
});

let business: Awaited<ReturnType<typeof openTestBusiness<ReturnType<typeof load>>>>;
let office: Awaited<ReturnType<typeof business.openTill>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
  office = await business.openTill();
  await office.own.enterWorkplace(business.session);
});
afterAll(() => business.end());

test('what a stranger has prepared reaches a branch by its owner alone, once, also over a line that is cut', async () => {
  const { cloud, shop, session: branch } = business;
  const { setupImportService: owner, setupImport, products, stockLevels, stockMovements } = office.own;
  const stranger = async (body: object) => {
    const { data, error } = await cloud.device().functions.invoke('korvel-setup-import', { body });
    return error ? error.context.json() : data;
  };
  const payload = ({ rows }: ReturnType<typeof book>) => ({
    catalogue: rows.catalogue.map(({ cells }) => ({ ...cells, dealer_price: '1', price_of_all: '1' })),
    employees: rows.employees.map(({ cells }) => ({ ...cells, 'Initial-PIN': '1234' })),
  });

  const { token } = await owner.createGrant(branch, ['catalogue', 'employees']);
  const typed = token.toLowerCase().replaceAll('-', ' ');
  expect(await stranger({ action: 'open', token: typed })).toMatchObject({
    businessName: 'Tindahan ni Nena',
    scopes: ['catalogue', 'employees'],
  });
  const sent = { action: 'stage', token: typed, sourceFilename: 'nena.xlsx', sourceHash: 'a' };
  expect(await stranger({ ...sent, payload: { customers: [{ customer_name: 'Liza' }] } })).toEqual({
    error: 'setup_data_not_allowed',
  });
  const counts = { counts: { catalogue: 1, employees: 1 } };
  expect(await stranger({ ...sent, payload: payload(book('20')) })).toEqual(counts);
  // The answer got lost; then somebody tries the code for something else.
  expect(await stranger({ ...sent, payload: payload(book('20')) })).toEqual(counts);
  expect(await stranger({ ...sent, sourceHash: 'b', payload: payload(book('1')) })).toEqual({
    error: 'setup_code_already_used',
  });

  const [batch] = await owner.list(branch);
  if (!batch) throw new Error('Nothing waits.');
  expect(batch).toMatchObject({ status: 'awaiting_owner_approval', source_filename: 'nena.xlsx' });
  expect(await products.count(branch)).toBe(0);
  const asked = { businessId: branch.businessId, branchId: branch.branchId, batchId: batch.id };
  const manager = await hire(cloud, shop, 'branch_sales_manager');
  for (const action of ['create_grant', 'list', 'review', 'approve', 'reject', 'finish']) {
    const { error } = await manager.device.functions.invoke('korvel-setup-import', {
      body: { action, ...asked, scopes: ['catalogue'], result: {} },
    });
    expect([action, (await error?.context.json())?.error]).toEqual([
      action,
      'Only the business owner can import a setup workbook.',
    ]);
  }
  const waiting = await owner.review(branch, batch.id);
  // Their page sends no such columns, but nobody needs their page to send something.
  expect(waiting.employees.map(({ cells }) => cells)).toEqual([
    { full_name: 'Ben', base_rate: '600', app_access: 'yes', app_role: 'cashier' },
  ]);
  expect(waiting.catalogue[0]?.cells).not.toHaveProperty('price_of_all');
  const changesIn = async (rows: typeof waiting) => {
    const file = await setupImport(branch, { name: 'nena.xlsx', rows }, all);
    return (await file.review({ ...file.choices, leavesStock: false })).changes;
  };
  expect(await changesIn(waiting)).toEqual([
    {
      name: 'Kape',
      outcome: 'new',
      values: [
        { label: 'Price', to: '20' },
        { label: 'Dealer price', to: '1' },
        { label: 'Stock', to: '50' },
      ],
    },
    {
      name: 'Ben',
      outcome: 'new',
      values: [
        { label: 'Base rate', to: '600 · Daily rate · Semi monthly' },
        { label: 'App access', to: 'cashier' },
      ],
    },
  ]);

  // The line is cut as soon as the rows are here; meanwhile some of the goods are sold.
  const approving = owner.approve(branch, batch);
  await until(
    async () =>
      (await cloud.sql("select from korvel.prepared_setups where status = 'importing'")).length === 1,
  );
  await until(async () => (await products.count(branch)) === 1);
  office.setOnline(false);
  expect(await approving).toMatchObject({ added: 2 });
  const [kape] = await products.find(branch);
  await office.own.recordStock([{ ...branch, productId: kape?.id ?? '', type: 'sale', quantityDelta: -8 }]);
  office.setOnline(true);
  await until(async () => (await owner.list(branch).catch(() => []))[0]?.status === 'imported');
  expect((await stockLevels.find(branch)).map(({ quantity }) => quantity)).toEqual([42]);
  expect(await stockMovements.count(branch)).toBe(2);
  await expect(owner.approve(branch, batch)).rejects.toThrow('This import was decided already.');
  expect(await cloud.sql('select from korvel.prepared_setups where rows is not null')).toEqual([]);

  // A second one would change what is there. It is refused, and changes nothing.
  const second = await owner.createGrant(branch, ['catalogue']);
  await owner.stage(second.token, 'again.csv', book('35'), ['catalogue']);
  const [next] = await owner.list(branch);
  if (!next) throw new Error('Nothing waits.');
  expect(await changesIn(await owner.review(branch, next.id))).toEqual([
    {
      name: 'Kape',
      outcome: 'changed',
      values: [
        { label: 'Price', from: '20', to: '35' },
        { label: 'Stock', from: '42', to: '50' },
      ],
    },
  ]);
  await owner.reject(branch, next);
  await expect(owner.approve(branch, next)).rejects.toThrow('This import was decided already.');
  expect((await products.find(branch))[0]?.sellingPrice).toBe(20);

  // One on which they never decide is gone after a month, with the names and wages in it.
  const ignored = await owner.createGrant(branch, ['catalogue']);
  await owner.stage(ignored.token, 'ignored.csv', book('35'), ['catalogue']);
  const [old] = await owner.list(branch);
  const age = (days: number) =>
    cloud.sql(
      `update korvel.prepared_setups set sent_at = now() - interval '${days} days' where id = '${old?.id}'`,
    );
  await age(29);
  expect((await owner.list(branch)).map(({ id }) => id)).toContain(old?.id);
  await age(31);
  await expect(owner.review(branch, old?.id ?? '')).rejects.toThrow('no longer there');
  expect((await owner.list(branch)).map(({ id }) => id)).not.toContain(old?.id);
  expect(await cloud.sql('select from korvel.prepared_setups where rows is not null')).toEqual([]);

  // The owner's answers hold when they go on after a stop: here, that the file's stock is right.
  const counted = await owner.createGrant(branch, ['catalogue']);
  await owner.stage(counted.token, 'counted.csv', book('20'), ['catalogue']);
  const [last] = await owner.list(branch);
  if (!last) throw new Error('Nothing waits.');
  const answers = { ...USUAL_CHOICES, leavesStock: false };
  expect(await owner.approve(branch, last, answers, { isStopped: () => true })).toMatchObject({
    isStopped: true,
  });
  expect(await owner.approve(branch, last)).toMatchObject({ updated: 1 });
  expect((await stockLevels.find(branch)).map(({ quantity }) => quantity)).toEqual([50]);

  // Somebody who guesses is soon heard no more, not even with a right code; nor is one that has expired.
  const third = await owner.createGrant(branch, ['catalogue']);
  await cloud.sql("update korvel.prepared_setups set expires_at = now() where status = 'granted'");
  const open = async (code: string) => (await stranger({ action: 'open', token: code })).error;
  expect(await open(third.token)).toBe('setup_code_invalid_or_expired');
  for (let tries = 1; tries < 10; tries += 1) await open(`WRONG-${tries}`);
  const fourth = await owner.createGrant(branch, ['catalogue']);
  expect(await open(fourth.token)).toBe('too_many_wrong_setup_codes');
});

test('the cloud, too, has to agree before all goods of a branch are deleted', async () => {
  const { cloud, session: branch } = business;
  const { products } = office.own;
  const file = await office.own.setupImport(branch, { name: 'nena.xlsx', ...book('20') }, ['catalogue']);
  await file.save(file.choices);
  await office.own.setInventoryResetPin('1357');
  await office.own.setVoidPin('8642');
  await until(async () => (await cloud.sql('select from korvel.valid_pins')).length === 1);
  const reset = (ownerPin: string) =>
    office.own.resetInventory(branch, { resetPin: '1357', ownerPin }).then(
      () => 'done',
      (error: Error) => error.message,
    );
  expect(await reset('8643')).toBe('Incorrect Owner PIN. Reset cancelled.');
  // Somebody else has set another PIN since, of which this device has not heard.
  await cloud.sql("update korvel.pins set pin_hash = repeat('0', 64)");
  expect(await reset('8642')).toBe('Incorrect Owner PIN. Reset cancelled.');
  office.setOnline(false);
  expect(await reset('8642')).toMatch('Connect to the internet first');
  expect(await products.count(branch)).toBe(1);
  office.setOnline(true);
  await office.own.setVoidPin('9753', undefined, '8642');
  const known = () => cloud.sql("select from korvel.valid_pins where pin_hash not like '000%'");
  await until(async () => (await known()).length === 1);
  expect(await reset('9753')).toBe('done');
  expect(await products.count(branch)).toBe(0);
});

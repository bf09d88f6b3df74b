/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { saleOf, sell } from '@/cloud/testing/sales';
import { TestCloud } from '@/cloud/testing/testCloud';

// What a cashier can say of a receipt by hand, beside what it says itself.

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

test('a hand-over takes the cash that its receipts say, and waits for those that have yet to arrive', async () => {
  const phone = saleOf(owner, 5000);
  const handOver = async (cashAmount: number) => {
    const id = randomUUID();
    const record = {
      ...{ coveredTransactions: [{ transactionId: phone.id, cashAmount }], shift: { posUnitId: 'till' } },
      ...{ expectedCash: cashAmount, actualRemittance: cashAmount, difference: 0, remittedAt: now() },
    };
    const row = {
      id,
      business_id: owner.business,
      branch_id: owner.branch,
      status: 'pending_owner_approval',
    };
    const { error } = await cashier.device.from('korvel_remittances').insert({ ...row, record });
    const [stored] = await cloud.sql<{ status: string }>(
      `select status from korvel_remittances where id = '${id}'`,
    );
    await cloud.sql(`delete from korvel_remittances where id = '${id}'`);
    return error?.message ?? stored?.status;
  };
  expect(await handOver(5000)).toMatch('yet to arrive');
  await sell(cashier, phone);
  expect([await handOver(1), await handOver(5000)]).toEqual(['needs_review', 'pending_owner_approval']);
});

test('a card is good again by what was paid back, and not by what a sale says of itself', async () => {
  const p_branch_id = owner.branch;
  const p_details = { id: randomUUID(), type: 'gift_card', amount: 1000 };
  const make = owner.device.rpc('korvel_make_stored_value_code', { p_branch_id, p_details });
  const { data: card } = await make.throwOnError();
  const code = { p_branch_id, p_type: 'gift_card', p_code: card.code };
  const check = async () => (await cashier.device.rpc('korvel_check_stored_value_code', code)).data.problem;
  const sale = saleOf(owner, 1000, { payments: [{ method: 'gift_card', amount: 1000 }] });
  const p_payments = [{ type: 'gift_card', code: card.code, amount: 1000 }];
  const use = { p_branch_id, p_settlement_key: sale.id, p_payments };
  await cashier.device.rpc('korvel_use_stored_value_codes', use).throwOnError();
  await sell(cashier, sale);
  const refunded = { ...sale, status: 'refunded', refundedTotal: 1000, updatedAt: now() };
  await sell(cashier, refunded);
  expect(await check()).toBe('used_up');
  const back = { ...sale, id: 'back', transactionId: sale.id, amount: 1000 };
  await sell(owner, refunded, [{ ...back, tenderAllocations: [{ method: 'gift_card', amount: 1000 }] }]);
  expect(await check()).toBeUndefined();
});

test('goods leave as often as their receipt or order says, and with no other', async () => {
  const [coffee, beans, phone] = [randomUUID(), randomUUID(), randomUUID()];
  const place = { businessId: owner.business, branchId: owner.branch };
  const cup = { productId: coffee, inventoryPolicy: 'recipe', uses: [{ productId: beans, quantity: 0.02 }] };
  const move = async (who: Shop, productId: string, quantityDelta: number, changes: object) => {
    const movement = { ...place, id: randomUUID(), productId, quantityDelta, createdAt: now(), ...changes };
    const { data } = await who.device.rpc('korvel_record_stock', { p_movements: [movement] }).throwOnError();
    return data.failures.length === 0;
  };
  const items = [
    { ...cup, qty: 2, lineTotal: 200 },
    { productId: phone, qty: 1, lineTotal: 9000 },
  ];
  const { id: sourceId, ...sold } = saleOf(owner, 9200, { items });
  await sell(cashier, { ...sold, id: sourceId });
  const used = { type: 'ingredient_consumption', sourceId };
  const gone = { type: 'sale', sourceId };
  expect(await move(cashier, phone, -40, used)).toBe(false);
  expect(await move(cashier, beans, -30, used)).toBe(false);
  expect(await move(cashier, beans, -0.04, used)).toBe(true);
  expect(await move(cashier, phone, -1, gone)).toBe(true);
  expect(await move(cashier, phone, -1, { ...gone, sourceId: `${sourceId}:again` })).toBe(false);

  const item = (id: string) => ({ id, seq: 1, at: now(), deviceId: 'till' });
  const lists = { sends: [], payments: [], releases: [], turns: [], changes: [], receipts: [] };
  const ordered = async (turns: number) => {
    const lines = [{ ...item('line'), productId: phone, name: 'Phone', quantity: 1, unitPrice: 9000 }];
    const taken = Array.from({ length: turns }, (_, turn) => ({
      ...item(`line:${turn + 1}`),
      lineId: 'line',
    }));
    const record = { ...lists, lines, turns: taken, kind: 'bill', number: '1', createdAt: now() };
    const id = randomUUID();
    const row = { id, business_id: owner.business, branch_id: owner.branch, record, updated_at: now() };
    await cashier.device.from('korvel_orders').insert(row).throwOnError();
    return id;
  };
  // Whoever sits at the counter hands in what a kitchen has told it.
  for (const who of [cashier, owner]) {
    await cloud.sql(`delete from korvel_inventory_movements where source_id like 'line%'`);
    const orderId = await ordered(3);
    const out = (name: string, type = 'sale') => ({ orderId, sourceId: name, type });
    expect(await move(who, phone, -20, out('line'))).toBe(false);
    expect(await move(who, phone, -1, out('anything'))).toBe(false);
    expect(await move(who, phone, -1, out('line'))).toBe(true);
    // It leaves once more after it came back.
    expect(await move(who, phone, -1, out('line-2'))).toBe(false);
    expect(await move(who, phone, 1, out('line', 'void_reversal'))).toBe(true);
    expect(await move(who, phone, -1, out('line-2'))).toBe(true);
  }
});

test('what was paid for is no reward, and counts in the sums of the day', async () => {
  const counted = async () =>
    (
      await cloud.sql<{ amount: number }>(
        `select coalesce(sum(amount), 0)::float / 100 as amount from korvel.figures where branch_id = '${owner.branch}' and part = 'sales'`,
      )
    )[0]?.amount;
  const before = (await counted()) ?? 0;
  await sell(cashier, saleOf(owner, 7000, { transactionKind: 'reward_claim' }));
  expect(await counted()).toBe(before + 7000);
});

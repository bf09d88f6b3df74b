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

const write = async ({ device, business }: Shop, table: string, id: string, changes: object) => {
  const { error } = await device.rpc('korvel_write_records', {
    p_business_id: business,
    p_table: table,
    p_records: [{ id, changes }],
  });
  return error?.message;
};

async function handOver(receipts: Record<string, number>, id: string = randomUUID()) {
  const coveredTransactions = Object.entries(receipts).map(([transactionId, cashAmount]) => ({
    transactionId,
    cashAmount,
  }));
  const record = {
    coveredTransactions,
    shift: { posUnitId: 'till' },
    expectedCash: 150,
    actualRemittance: 140,
    difference: -10,
    remittedAt: new Date().toISOString(),
  };
  const changes = { branch_id: owner.branch, status: 'pending_owner_approval', record };
  expect(await write(cashier, 'korvel_remittances', id, changes)).toBeUndefined();
  return { id, record };
}
const read = async (id: string) => {
  const [row] = await cloud.sql<{ status: string; record: Record<string, unknown> }>(
    `select status, record from public.korvel_remittances where id = '${id}'`,
  );
  return { status: row?.status, ...row?.record };
};

test('a cashier hands over, the owner decides, and the first decision holds', async () => {
  const drawer = { branch_id: owner.branch, pos_unit_id: 'till', shift_id: 'a', business_date: '2026-03-02' };
  const row = {
    ...drawer,
    business_id: owner.business,
    opened_at: '2026-03-02T01:00:00Z',
    expected_cash: 90,
  };
  await cashier.device.from('korvel_cashbox_snapshots').insert(row).throwOnError();
  const { id, record } = await handOver({ 'sale 1': 100, 'sale 2': 50 });
  expect(
    await cloud.sql('select shift_status, counted_cash::int from public.korvel_cashbox_snapshots'),
  ).toEqual([{ shift_status: 'remitted', counted_cash: 140 }]);

  const decide = (who: Shop, status: string, reviewDecision: string) =>
    write(who, 'korvel_remittances', id, { status, record: { ...record, reviewDecision } });
  expect(await decide(cashier, 'approved', 'approve_no_deduction')).toMatch('You may not');
  expect(await read(id)).toMatchObject({ status: 'pending_owner_approval' });
  expect(await decide(owner, 'approved', 'approve_no_deduction')).toBeUndefined();
  expect(await decide(owner, 'rejected', 'disapprove_no_remittance')).toBeUndefined();
  expect(await read(id)).toMatchObject({ status: 'approved', reviewDecision: 'approve_no_deduction' });
  const own = { branch_id: owner.branch, status: 'approved', record };
  expect(await write(cashier, 'korvel_remittances', randomUUID(), own)).toMatch('Only the owner decides');
});

test('two devices that were apart hand over the same receipts: the later one is a duplicate, or the owner looks', async () => {
  const first = await handOver({ 'sale 3': 100, 'sale 4': 50 });
  const same = await handOver({ 'sale 4': 50, 'sale 3': 100 });
  const some = await handOver({ 'sale 4': 50, 'sale 5': 20 });
  const refund = await handOver({ 'sale 3': -30, 'sale 6': 20 });
  expect(await read(same.id)).toMatchObject({ status: 'voided_duplicate', duplicateOfId: first.id });
  expect(await read(some.id)).toMatchObject({ status: 'needs_review' });
  expect(await read(refund.id)).toMatchObject({ status: 'pending_owner_approval' });
});

test('no cashier changes what a drawer has to hold, and nobody what was handed over', async () => {
  const cash = {
    source_type: 'other',
    label: 'Change',
    payment_method: 'cash',
    amount: 500,
    branch_id: owner.branch,
    created_at: new Date().toISOString(),
  };
  const shift = {
    branch_id: owner.branch,
    pos_unit_id: 'till',
    date: '2026-03-02',
    opening_balance: 0,
    opened_at: '2026-03-02T01:00:00Z',
    status: 'open',
  };
  const [collected, opened] = [randomUUID(), randomUUID()];
  expect(await write(owner, 'korvel_drawer_collections', collected, cash)).toBeUndefined();
  expect(await write(cashier, 'korvel_cash_shifts', opened, shift)).toBeUndefined();
  const paid = { ...cash, source_type: 'credit_payment' };
  expect(await write(cashier, 'korvel_drawer_collections', randomUUID(), paid)).toBeUndefined();
  const refusals = [
    write(cashier, 'korvel_drawer_collections', randomUUID(), cash),
    write(cashier, 'korvel_drawer_collections', randomUUID(), { ...paid, amount: -500 }),
    write(cashier, 'korvel_drawer_deductions', randomUUID(), cash),
    write(cashier, 'korvel_cash_shifts', opened, { opening_balance: 900 }),
    write(cashier, 'korvel_cash_shifts', randomUUID(), { ...shift, opening_balance: 900 }),
  ];
  expect(await Promise.all(refusals)).toEqual(refusals.map(() => expect.any(String)));
  expect(await write(owner, 'korvel_cash_shifts', opened, { opening_balance: 900 })).toBeUndefined();
  const { error } = await cashier.device.rpc('korvel_write_records', {
    p_business_id: owner.business,
    p_table: 'korvel_drawer_collections',
    p_records: [{ id: collected, removed: true }],
  });
  expect(error?.message).toMatch('You may not');

  const place = { branch_id: owner.branch };
  const noShift = { record: { coveredTransactions: [] }, status: 'pending_owner_approval', ...place };
  expect(await write(cashier, 'korvel_remittances', randomUUID(), noShift)).toMatch('no remittance');
  const broken = { record: { coveredTransactions: ['x'] }, remittance_id: randomUUID(), ...place };
  expect(await write(cashier, 'korvel_remittance_parts', randomUUID(), broken)).toMatch('no remittance');
  const whole = { ...broken, record: { coveredTransactions: [{}] } };
  expect(await write(cashier, 'korvel_remittance_parts', randomUUID(), whole)).toBeUndefined();

  const { id, record } = await handOver({ 'sale 9': 100 });
  const less = { ...record, actualRemittance: 10, approvedBy: 'Nena' };
  expect(await write(owner, 'korvel_remittances', id, { status: 'approved', record: less })).toBeUndefined();
  expect(await read(id)).toMatchObject({ status: 'approved', actualRemittance: 140, approvedBy: 'Nena' });
});

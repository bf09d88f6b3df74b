/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { hire, openShop, type Shop } from './testing/openShop';
import { TestCloud } from './testing/testCloud';

/**
 * The tests share one database, so each uses sale ids of its own; a repeated id would meet the row
 * an earlier test left.
 */
let cloud: TestCloud;
let shop: Shop;
let till: Shop;

beforeAll(async () => {
  cloud = await TestCloud.start();
  shop = await openShop(cloud);
  till = await hire(cloud, shop, 'cashier');
});
// If the start failed, cloud is still undefined here, and a plain call would add a second error to
// the first.
afterAll(() => cloud?.stop());

/**
 * A function, since shop is only filled in beforeAll. The defaults agree: lines of 99.99 + 20.01 =
 * 120, less a discount of 10, make the 110 paid in cash, and the tax lies within that total.
 * Whoever changes one amount must change those that hang on it, unless the mismatch is the point.
 */
const sale = (id: string, change: Record<string, unknown> = {}) => ({
  id,
  businessId: shop.business,
  branchId: shop.branch,
  transactionNumber: `TX-${id}`,
  receiptNumber: `RCP-${id}`,
  items: [
    { id: 'a', price: 33.33, qty: 3, lineTotal: 99.99 },
    { id: 'b', price: 20.01, qty: 1, lineTotal: 20.01 },
  ],
  payments: [{ method: 'cash', amount: 110 }],
  subtotal: 120,
  discountTotal: 10,
  taxTotal: 11.79,
  taxInclusive: true,
  total: 110,
  status: 'completed',
  createdAt: '2026-03-02T08:00:00.000Z',
  updatedAt: '2026-03-02T08:00:00.000Z',
  idempotencyKey: `settle:${id}`,
  ...change,
});

/**
 * Sends as the cashier unless another shop is given. A refused sale comes back in failures, while
 * a call that fails as a whole throws.
 */
const send = async (given: Record<string, unknown[]>, { device } = till) => {
  const { data } = await device.rpc('korvel_sync_pos_batch', given).throwOnError();
  return data as { failures: Array<{ id: string; error: string }>; acceptedTransactionIds: string[] };
};
const stored = (id: string) =>
  cloud.sql<{ status: string; total: string; created_at: string }>(
    `select status, total, created_at from korvel_transactions where local_id = '${id}'`,
  );

test('a sale stands there once, with the amounts that its till took', async () => {
  // The second round repeats the same id and key. toMatchObject also compares the length of an
  // array, so a second row would fail the next line.
  for (let time = 0; time < 2; time += 1) await send({ p_transactions: [sale('once')] });
  expect(await stored('once')).toMatchObject([{ status: 'completed' }]);
  const later = { updatedAt: '2026-03-03T08:00:00.000Z' };
  await send({ p_transactions: [sale('once', { ...later, status: 'voided' })] });
  // A day newer than the void and completed again: a void stays, even against a later update.
  await send({ p_transactions: [sale('once', { updatedAt: '2026-03-04T08:00:00.000Z' })] });
  expect(await stored('once')).toMatchObject([{ status: 'voided' }]);
});

test('each sale that cannot be right is named, and holds up none of the others', async () => {
  const stranger = await openShop(cloud, 'Elsewhere');
  // Wrong amounts are paired so that the message tells which sum failed. In 'lines', 130 - 10 =
  // 120 fits total and cash, but the lines come to 120, not 130. In 'total', the cash fits the
  // 100, but 120 - 10 is 110.
  const { failures, acceptedTransactionIds } = await send({
    p_transactions: [
      sale('good'),
      sale('lines', { subtotal: 130, total: 120, payments: [{ method: 'cash', amount: 120 }] }),
      sale('total', { total: 100, payments: [{ method: 'cash', amount: 100 }] }),
      sale('paid', { payments: [{ method: 'cash', amount: 10 }] }),
      sale('negative', {
        items: [{ id: 'a', price: -5, qty: 1, lineTotal: -5 }],
        payments: [{ method: 'cash', amount: -5 }],
        subtotal: -5,
        discountTotal: 0,
        total: -5,
      }),
      sale('again', { idempotencyKey: 'settle:good' }),
      sale('theirs', { businessId: stranger.business, branchId: stranger.branch }),
      sale('mixed', { branchId: stranger.branch }),
      sale('tomorrow', { createdAt: '2099-01-01T00:00:00Z' }),
      sale('lost clock', { createdAt: '2010-01-01T00:00:00Z' }),
      sale('no discount', {
        discountTotal: undefined,
        taxTotal: undefined,
        total: 120,
        payments: [{ method: 'cash', amount: 120 }],
      }),
      sale('no total', { total: undefined }),
      sale('no lines', { items: undefined }),
    ],
  });
  // 'no discount' passes because a missing discount counts as nothing: 120 - 0 = 120.
  expect(acceptedTransactionIds.sort()).toEqual(['good', 'lost clock', 'no discount', 'tomorrow']);
  // Keyed by id, the failures may come in any order, but an extra one fails. 'again' is refused
  // for the key that 'good' took in the same batch.
  expect(Object.fromEntries(failures.map(({ id, error }) => [id, error]))).toEqual({
    lines: 'The lines of this sale do not add up to its subtotal.',
    total: 'The amounts of this sale do not add up to its total.',
    paid: 'The payments of this sale do not add up to its total.',
    negative: 'A sale cannot bring in less than nothing.',
    again: 'This payment was settled already.',
    theirs: 'You may not sell for this branch.',
    mixed: 'You may not sell for this branch.',
    'no total': 'The amounts of this sale do not add up to its total.',
    'no lines': 'This sale has no lines.',
  });
  // Dates far ahead and far back are both accepted but not kept: the stored time must lie within
  // the last minute.
  for (const id of ['tomorrow', 'lost clock']) {
    const [dated] = await stored(id);
    const age = Date.now() - Date.parse(dated?.created_at ?? '');
    expect(age >= 0 && age < 60_000).toBe(true);
  }
  // Its till may be lost: the owner is asked for the day.
  const doubted = `select local_id from korvel_transactions where record_payload ->> 'isDateDoubtful' = 'true'`;
  // This looks through the sales of all shops, so no earlier test may leave a doubtful one. 'lost
  // clock' was dated anew too, yet carries no mark.
  expect(await cloud.sql(doubted)).toEqual([{ local_id: 'tomorrow' }]);
  // Read as the stranger: neither the shop's sales nor the refused 'theirs', which named the
  // stranger's business, may show up.
  const { data } = await stranger.device.from('korvel_transactions').select('id');
  expect(data).toEqual([]);
});

test('a till pays back no more than was paid; what two tills that were apart have paid back, both have', async () => {
  await send({ p_transactions: [sale('returned')] });
  const refund = (id: string, amount: number) => ({
    id,
    idempotencyKey: id,
    transactionId: 'returned',
    businessId: shop.business,
    branchId: shop.branch,
    amount,
    tenderAllocations: [{ method: 'cash', amount }],
    createdAt: '2026-03-02T09:00:00.000Z',
  });
  // The repeat under the same key is no failure and is not counted again; 60 + 60 would already
  // exceed the 110 paid.
  for (let time = 0; time < 2; time += 1) {
    expect((await send({ p_refunds: [refund('first', 60)] })).failures).toEqual([]);
  }
  // Of the 110 paid, 60 are gone: 'second' makes 90, 'third' would make 120. 'same' would fit with
  // 100, but its key belongs to 'first'.
  const { failures } = await send({
    p_refunds: [
      refund('second', 30),
      refund('third', 30),
      { ...refund('same', 10), idempotencyKey: 'first' },
    ],
  });
  expect(failures).toMatchObject([
    { id: 'third', error: 'More would be paid back than was paid.' },
    { id: 'same', error: 'These goods were paid back already.' },
  ]);
  // The same key with another deviceId is a payout of its own, taken even though it passes the
  // 110.
  const elsewhere = { ...refund('elsewhere', 60), idempotencyKey: 'first', deviceId: 'other' };
  expect((await send({ p_refunds: [elsewhere] })).failures).toEqual([]);
  const [sold] = await cloud.sql<{ refunded: string }>(
    `select record_payload ->> 'refundedTotal' as refunded from korvel_transactions where local_id = 'returned'`,
  );
  // 60 + 30 + 60: the repeat and the two refused refunds have left nothing in the sum.
  expect(Number(sold?.refunded)).toBe(150);
});

test('once it is settled, a sale is taken back and its checks move on: nobody makes a gift of its cash', async () => {
  const later = { updatedAt: '2026-03-04T08:00:00.000Z' };
  const check = { method: 'check', amount: 50, check: { status: 'pending' } };
  const payments = [{ method: 'cash', amount: 60 }, check];
  await send({ p_transactions: [sale('kept', { payments })] });
  const cleared = { ...check, check: { status: 'cleared' } };
  // Only the cleared check and the void may come through. The cash turned gift card and the new
  // kind are dropped, without the whole record being refused.
  const changed = {
    payments: [{ method: 'gift_card', amount: 60 }, cleared],
    transactionKind: 'reward_claim',
  };
  await send({ p_transactions: [sale('kept', { ...later, ...changed, status: 'voided' })] }, shop);
  const [row] = await cloud.sql(
    `select status, payment_details, record_payload -> 'transactionKind' as kind from korvel_transactions
     where local_id = 'kept'`,
  );
  expect(row).toEqual({ status: 'voided', payment_details: [payments[0], cleared], kind: null });
});

test('the owner says the day of what a wrong clock has dated, and moves no other sale', async () => {
  const dayOf = async (id: string) => String((await stored(id))[0]?.created_at).slice(0, 10);
  // Forty days ahead, despite the name: 86,400,000 milliseconds are one day.
  const tomorrow = new Date(Date.now() + 40 * 86_400_000).toISOString();
  // 'marked' is doubtful by the word of its till, 'ahead' by its date, and 'plain' not at all.
  const told = { marked: { isDateDoubtful: true }, ahead: { createdAt: tomorrow }, plain: {} };
  for (const [id, change] of Object.entries(told)) {
    await send({ p_transactions: [sale(id, change)] });
    const doubted = { ...change, isDateDoubtful: true };
    // The mark is now sent for 'plain' too. Put on afterwards, it must not open that sale to a new
    // date.
    await send({ p_transactions: [sale(id, { ...doubted, updatedAt: '2026-03-03T08:00:00.000Z' })] }, shop);
    const dated = { createdAt: '2026-02-01T08:00:00.000Z', datedAt: '2026-03-04T08:00:00.000Z' };
    // dated is spread after doubted, so its createdAt wins over the future one that 'ahead'
    // carries.
    await send({ p_transactions: [sale(id, { ...doubted, ...dated, updatedAt: dated.datedAt })] }, shop);
  }
  expect(await Promise.all(Object.keys(told).map(dayOf))).toEqual(['2026-02-01', '2026-02-01', '2026-03-02']);
});

test('what three tills were paid for was sold once, also after the first has taken its money back, in whatever order they report', async () => {
  const items = [{ id: 'cut', cartLineId: 'cut', productId: 'cut', price: 110, qty: 1, lineTotal: 110 }];
  const paid = (id: string, key: string, change = {}) =>
    sale(id, { items, subtotal: 110, discountTotal: 0, idempotencyKey: key, ...change });
  const sold = async () => {
    // Sums over all shops, so no other test may sell 'cut'. One piece is stored as 10000, and
    // coalesce gives 0 while there are no rows.
    const [row] = await cloud.sql<{ quantity: number }>(
      `select coalesce(sum(quantity), 0)::int / 10000 as quantity from korvel.figures where part = 'item:cut'`,
    );
    return row?.quantity;
  };
  const voided = { status: 'voided', updatedAt: '2026-03-03T08:00:00.000Z' };
  await send({ p_transactions: [paid('1st', 'bill')] });
  // The first sale is void before the others report, so one of them has to take its place in the
  // count.
  await send({ p_transactions: [paid('1st', 'bill', voided)] });
  // The ids come neither rising nor falling, so the count cannot lean on a sorted arrival. The id
  // stands in the expectation to name the sale at which it fails.
  for (const id of ['9', '5', '7']) {
    await send({ p_transactions: [paid(id, `bill:again:${id}`)] });
    expect([id, await sold()]).toEqual([id, 1]);
  }
  // Voiding one of the three leaves two that still stand for the one piece sold; only when those
  // are void as well does the count fall to 0.
  await send({ p_transactions: [paid('5', 'bill:again:5', voided)] });
  expect(await sold()).toBe(1);
  await send({ p_transactions: ['7', '9'].map((id) => paid(id, `bill:again:${id}`, voided)) });
  expect(await sold()).toBe(0);
});

test('who may not sell in a branch neither sells nor voids past their device', async () => {
  await send({ p_transactions: [sale('sold')] });
  const supervisor = await hire(cloud, shop, 'schedule_supervisor');
  const voided = sale('sold', { status: 'voided', updatedAt: '2026-03-03T08:00:00.000Z' });
  // One sale is already stored and one is new, so both the void and the sale are tried without the
  // right.
  const { failures } = await send({ p_transactions: [voided, sale('invented')] }, supervisor);
  expect(failures.map(({ error }) => error)).toEqual(Array(2).fill('You may not sell for this branch.'));
  expect(await stored('sold')).toMatchObject([{ status: 'completed' }]);
  // The owner decides what a role may do.
  await cloud.sql(
    `insert into korvel_role_permission_overrides (business_id, branch_id, role_id, permissions)
     values ('${shop.business}', '${shop.branch}', 'schedule_supervisor', '{pos.use}')`,
  );
  // The very record refused before now passes: the refusal has left nothing behind that blocks
  // sending it again.
  expect((await send({ p_transactions: [voided] }, supervisor)).failures).toEqual([]);
  expect(await stored('sold')).toMatchObject([{ status: 'voided' }]);
});

test('what was sold before a reset of the branch is refused', async () => {
  // The branch now stands at epoch 2 while the till reports 1. The row stays, so a test added
  // below would run against a reset branch.
  await cloud.sql(`insert into korvel.branch_reset_epochs values ('${shop.business}', '${shop.branch}', 2)`);
  const given = { p_transactions: [sale('old')], p_epochs: { [shop.branch]: 1 } };
  // Called without send, whose throwOnError would throw. The batch is refused as a whole, by an
  // error code and not by an entry in failures.
  const { error } = await till.device.rpc('korvel_sync_pos_batch', given);
  expect(error?.code).toBe('KE001');
});

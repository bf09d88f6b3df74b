/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { hire, openShop, type Shop } from '@/cloud/testing/openShop';
import { add, handOver, saleOf, sell, takeDoubts } from '@/cloud/testing/sales';
import { TestCloud } from '@/cloud/testing/testCloud';

// What counts once, such as a reward or the price of an order, and a cashier who writes requests by hand to have it more often.

let cloud: TestCloud;
let owner: Shop;
let cashier: Shop;
let phone: string;
let coffee: string;

// One cloud, one shop and one cashier serve the whole run, so stock, orders and doubts of one test
// are still there in the next. The two list prices, 9000 and 100, are what the expected discounts
// below are counted from.
beforeAll(async () => {
  cloud = await TestCloud.start();
  owner = await openShop(cloud, 'Tindahan ni Nena');
  cashier = await hire(cloud, owner, 'cashier');
  phone = await add(owner, 'korvel_products', { name: 'Phone', unit: 'pcs', selling_price: 9000 });
  coffee = await add(owner, 'korvel_products', { name: 'Coffee', unit: 'cup', selling_price: 100 });
});
// Reading the doubts also takes them away, so what an earlier test left behind does not turn up in
// the first expectation of the next one.
beforeEach(() => takeDoubts(cloud, owner));
afterAll(() => cloud.stop());

const now = () => new Date().toISOString();
/**
 * The price is set to the line total and not to a share of it, which agrees with a quantity of 1.
 * A caller who passes another qty in `changes` leaves both amounts as they were.
 */
const lineOf = (productId: string, lineTotal: number, changes: object = {}) => ({
  productId,
  qty: 1,
  price: lineTotal,
  lineTotal,
  ...changes,
});
/**
 * A fresh id and time come with each call. An entry that is built once and then spread into
 * several records keeps one id in them, which the tests use to point at a line again.
 */
const item = (seq: number) => ({ id: randomUUID(), seq, at: now(), deviceId: 'till' });
/**
 * `sends` has a type of its own because a record with a filled list is later handed to `change`,
 * and a bare empty array would be inferred as never[]. The arrays are shared by the records that
 * spread this object, so replace a list and do not push into it.
 */
const emptyLists = {
  sends: [] as object[],
  payments: [],
  releases: [],
  turns: [],
  changes: [],
  receipts: [],
};

/** What the owner reads once the drawer was handed over. */
const doubtsAbout = async (...sales: object[]) => {
  // One after the other, because which sale arrives first can decide which one gets the reward or
  // the agreed price. Without sales this merely hands the drawer over and reads what has come up
  // since the last reading.
  for (const sale of sales) await sell(cashier, sale);
  await handOver(cashier);
  return takeDoubts(cloud, owner);
};

/**
 * The record is returned along with the id, since `change` builds its update from it.
 */
async function order(who: Shop, lines: object[], kind = 'advance') {
  const record = { ...emptyLists, kind, number: '1', createdAt: now(), lines };
  return { id: await add(who, 'korvel_orders', { record }), record };
}
/**
 * This sends the record as it was first built, with the given lists in place of the old ones.
 * Changes from an earlier call are not in it: a second call on the same order sends just its own
 * payments or releases.
 */
const change = (who: Shop, { id, record }: Awaited<ReturnType<typeof order>>, changes: object) =>
  who.device
    .from('korvel_orders')
    .update({ record: { ...record, ...changes } })
    .eq('id', id)
    .throwOnError();

/**
 * A refused movement comes back in the answer's list of failures and does not throw, so the caller
 * gets its message, or undefined when there was none. The place is the owner's branch, whoever's
 * device sends it.
 */
const move = async ({ device }: Shop, productId: string, quantityDelta: number, changes: object) => {
  const place = { businessId: owner.business, branchId: owner.branch, productId };
  const movement = { ...place, id: randomUUID(), quantityDelta, createdAt: now(), ...changes };
  const { data } = await device.rpc('korvel_record_stock', { p_movements: [movement] }).throwOnError();
  return data.failures[0]?.error;
};
/**
 * The cast makes the stock a plain float that toBe can compare. A product without an inventory row
 * gives undefined, not 0.
 */
const stockOf = async (productId: string) =>
  (
    await cloud.sql<{ stock: number }>(
      `select current_stock::float as stock from korvel_inventory where product_id = '${productId}'`,
    )
  )[0]?.stock;

test('no more goods come back than left with their receipt, and a cashier says neither their unit nor their price', async () => {
  const candy = await add(owner, 'korvel_products', { name: 'Candy', unit: 'pcs', selling_price: 1 });
  // A known count of 100 to start from, so that a movement which was wrongly accepted shows in the
  // number.
  await move(owner, phone, 100, { type: 'stock_count' });
  const sale = saleOf(owner, 1, { items: [lineOf(candy, 1)] });
  await sell(cashier, sale);
  await sell(owner, { ...sale, status: 'voided', updatedAt: now() });
  // The voided sale had a candy on it and no phone, so the ten phones that claim to come back with
  // it must not be counted: 100 stay 100 and do not become 110.
  await move(cashier, phone, 10, { type: 'void_reversal', sourceId: sale.id });
  expect(await stockOf(phone)).toBe(100);
  expect(await move(cashier, phone, 0, { type: 'stock_count', isStart: true, unitFactor: 0.5 })).toMatch(
    'does not allow',
  );

  const sold = saleOf(owner, 9000, { items: [lineOf(phone, 9000)] });
  await sell(cashier, sold);
  // The cashier's movement says that this lot sells for 1. The sale below at that price is still
  // measured against 9000: 9000 - 1 leaves 8999, and a cent of tolerance makes it 8998.99.
  const lots = [{ lotId: 'old', quantityDelta: -1, details: { sellingPrice: 1 } }];
  await move(cashier, phone, -1, { type: 'sale', sourceId: sold.id, lots });
  expect(await stockOf(phone)).toBe(99);
  expect(await doubtsAbout(saleOf(owner, 1, { items: [lineOf(phone, 1)] }))).toEqual(['discount 8998.99']);
});

// The owner agreed to 5000 for a phone that is listed at 9000. The second sale differs in its time
// and its till, and still finds the price used up: 9000 - 5000 less a cent is 3999.99.
test('the price of an order is for that order, once, whatever day, drawer or seat its sales say', async () => {
  const agreed = await order(owner, [
    { ...item(1), productId: phone, name: 'Phone', quantity: 1, unitPrice: 5000 },
  ]);
  const fetched = (changes: object = {}) =>
    saleOf(owner, 5000, { items: [lineOf(phone, 5000)], advanceOrderId: agreed.id, ...changes });
  // An hour before now, so that this sale claims to be older than the one that has already used
  // the price.
  const earlier = new Date(Date.now() - 3_600_000).toISOString();
  expect(await doubtsAbout(fetched())).toEqual([]);
  expect(await doubtsAbout(fetched({ createdAt: earlier, posUnitId: 'another' }))).toEqual([
    'discount 3999.99',
  ]);
  // A fee takes nothing away from what was agreed.
  const fee = {
    ...item(2),
    name: 'Delivery',
    productId: 'fee',
    quantity: 1,
    unitPrice: 3000,
    charge: { id: 'fee', amount: 3000 },
  };
  // A new order with the agreed phone line and a fee of 3000. The sale of 8000 is 5000 for the
  // phone and 3000 for the fee, so no part of the fee may be taken for a price that was lowered.
  const delivered = await order(owner, [...agreed.record.lines, fee]);
  const items = [lineOf(phone, 5000), lineOf('checkout-fee:fee', 3000)];
  expect(await doubtsAbout(saleOf(owner, 8000, { items, advanceOrderId: delivered.id }))).toEqual([]);
});

/**
 * A deposit stands in a sale twice, as a charge and as a line whose product id is "checkout-fee:"
 * and the id of that charge. Both have the same negative amount, and they have to be changed
 * together.
 */
const depositOf = (amount: number) => ({
  charges: [{ id: 'ahead', amount: -amount, isDeposit: true }],
  line: lineOf('checkout-fee:ahead', -amount),
});
/**
 * The deposit is whatever lies between the price and the total: with a price of 7000 and a total
 * of 2000 the sale claims that 5000 were paid ahead.
 */
const phoneFor = (advanceOrderId: string, total: number, price = 9000) => {
  const { charges, line } = depositOf(price - total);
  return saleOf(owner, total, {
    items: [lineOf(phone, price), line],
    additionalCharges: charges,
    advanceOrderId,
  });
};
/**
 * A payment towards an order is a sale whose one line has the order's own id as its product. The
 * share is the part of the order it settles, and the cash is that share less the discount: 4500
 * with 1440 off is 3060.
 */
const paidFor = (advanceOrderId: string, share: number, discountTotal = 0) => {
  const total = share - discountTotal;
  return saleOf(owner, total, {
    items: [lineOf(advanceOrderId, share)],
    subtotal: share,
    discountTotal,
    discountType: 'senior',
    payments: [{ method: 'cash', amount: total }],
    advanceOrderId,
  });
};
const orderedPhone = (unitPrice = 9000) => ({
  ...item(1),
  productId: phone,
  name: 'Phone',
  quantity: 1,
  unitPrice,
});

test('what was paid for an order comes off its goods, also in parts, and only what was paid', async () => {
  const agreed = await order(owner, [orderedPhone(7000)]);
  const parts = [paidFor(agreed.id, 2000), paidFor(agreed.id, 3000)];
  // The two parts make 2000 + 3000 = 5000, just the deposit that the last sale takes off the
  // agreed 7000.
  expect(await doubtsAbout(...parts, phoneFor(agreed.id, 2000, 7000))).toEqual([]);
  const shared = await order(cashier, [orderedPhone()]);
  // The order is the cashier's and at the list price, so no lowered price plays a part here. A
  // share of 4500 counts in full towards the deposit although 3060 were paid, because the rest was
  // a discount.
  expect(await doubtsAbout(paidFor(shared.id, 4500, 1440), phoneFor(shared.id, 4500))).toEqual([]);
  // A senior who pays nothing has paid for nothing.
  const unpaid = await order(cashier, [orderedPhone()]);
  // Four shares of 9000 with 9000 off bring in 0 each. The phone for 1 claims a deposit of 8999,
  // and the whole of it is doubted.
  const free = [1, 2, 3, 4].map(() => paidFor(unpaid.id, 9000, 9000));
  expect(await doubtsAbout(...free, phoneFor(unpaid.id, 1))).toEqual(['discount 8999']);
});

test('money for goods that left by themselves comes off nothing at a counter, whichever is told first', async () => {
  const line = orderedPhone();
  // The release says that the one phone of the order has left already. What was paid then belongs
  // to that phone and cannot also lower the price of another at the counter.
  const releases = [{ ...item(2), quantities: { [line.id]: 1 } }];
  const [before, after] = [await order(cashier, [line]), await order(cashier, [line])];
  await change(cashier, before, { releases });
  expect(await doubtsAbout(paidFor(before.id, 8000), phoneFor(before.id, 1000))).toEqual(['discount 8000']);
  // Nothing is wrong yet, as the cloud has not heard of the release. The doubt has to come up when
  // the release arrives, and so the last expectation reads again without a new sale.
  expect(await doubtsAbout(paidFor(after.id, 8000), phoneFor(after.id, 1000))).toEqual([]);
  await change(cashier, after, { releases });
  expect(await doubtsAbout()).toEqual(['discount 8000']);
});

test('two tills that were both paid for an order let nobody off twice, and only the cloud says that they were', async () => {
  const { id: advanceOrderId } = await order(owner, [orderedPhone(5000)]);
  const sold = (changes: object = {}) => {
    // The line id is fixed while the sale id is new with each call, so that two sales can carry
    // the same line of the order, as two tills would send it.
    const line = lineOf(phone, 5000, { id: 'line', cartLineId: 'a' });
    return saleOf(owner, 5000, { items: [line], advanceOrderId, ...changes });
  };
  const first = sold();
  // The key begins with the id of the first sale, which marks this one as a repetition of it. That
  // pair raises no doubt, while a till that merely says `soldElsewhere` is not believed and is
  // asked for 3999.99.
  const second = sold({ idempotencyKey: `${first.id}:again:${randomUUID()}` });
  expect(await doubtsAbout(first, second)).toEqual([]);
  expect(await doubtsAbout(sold({ soldElsewhere: ['line'] }))).toEqual(['discount 3999.99']);
});

test('the price of an order buys nothing more once the order was called off with its sale', async () => {
  const line = orderedPhone(5000);
  const agreed = await order(owner, [line]);
  const fetched = () => saleOf(owner, 5000, { items: [lineOf(phone, 5000)], advanceOrderId: agreed.id });
  const sale = fetched();
  expect(await doubtsAbout(sale)).toEqual([]);
  await sell(owner, { ...sale, status: 'voided', updatedAt: now() });
  // The same id names the payment that goes back and stands as `with` in the cancellation, which
  // ties the two together.
  const back = `${sale.id}:void`;
  await change(owner, agreed, {
    payments: [
      { ...item(2), id: sale.id, saleId: sale.id, amount: 5000, tenders: [], lineIds: [line.id] },
      { ...item(3), id: back, of: sale.id, amount: -5000, tenders: [] },
    ],
    changes: [{ ...item(4), of: [line.id], set: { cancelled: true }, with: back }],
  });
  // Whatever the void and the cancellation raised is put aside here, so that the next reading
  // speaks of the new sale alone.
  await takeDoubts(cloud, owner);
  expect(await doubtsAbout(fetched())).toEqual(['discount 3999.99']);
});

test('what a guest had paid for and a manager called off pays for something else', async () => {
  const cake = await add(owner, 'korvel_products', { name: 'Cake', unit: 'pcs', selling_price: 200 });
  const line = { ...item(1), productId: coffee, name: 'Coffee', quantity: 1, unitPrice: 100 };
  // The same steps run with the owner and with the cashier as the one who calls the paid coffee
  // off. Then a cake of 200 is sold for 100, with the other 100 as a deposit from the bill.
  const changed = async (who: Shop) => {
    const bill = await order(cashier, [line], 'bill');
    const paid = saleOf(owner, 100, { items: [lineOf(coffee, 100)], operationalOrderId: bill.id });
    await sell(cashier, paid);
    await change(who, bill, {
      payments: [{ ...item(2), saleId: paid.id, amount: 100, tenders: [], lineIds: [line.id] }],
      changes: [{ ...item(3), of: [line.id], set: { cancelled: true } }],
    });
    const { charges: additionalCharges, line: ahead } = depositOf(100);
    const items = [lineOf(cake, 200), ahead];
    return doubtsAbout(saleOf(owner, 100, { items, additionalCharges, operationalOrderId: bill.id }));
  };
  // The elements are awaited from left to right. The two runs must not overlap, since both read
  // their doubts from the same shop.
  expect([await changed(owner), await changed(cashier)]).toEqual([[], ['discount 100']]);
});

test('what the tablet of a kitchen called off is nobody else’s word, whoever hands it in', async () => {
  const dish = { ...item(1), name: 'Sisig', quantity: 2, unitPrice: 150, station: 'kitchen' };
  const record = {
    ...emptyLists,
    kind: 'bill',
    number: '1',
    createdAt: now(),
    lines: [dish],
    sends: [{ ...item(2), kind: 'send', lineIds: [dish.id] }],
  };
  // A new order each time, though with the same record and the same dish id. Doubts are cleared
  // between storing and changing it, so the result belongs to the change alone. It is the owner's
  // device that sends the change, also where `toldBy` names the tablet.
  const handedIn = async (changes: object) => {
    const id = await add(owner, 'korvel_orders', { record });
    await takeDoubts(cloud, owner);
    await change(owner, { id, record }, changes);
    return takeDoubts(cloud, owner);
  };
  const [tablet, till, sittingId, elsewhere] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()];
  const place = `'${owner.business}', '${owner.branch}'`;
  await cloud.sql(
    `insert into korvel_tills (id, business_id, branch_id, device_id, device_name) values ('${till}', ${place}, 'k', 'Kitchen')`,
  );
  // This ties the tablet to the till named Kitchen, which is how a change told by the tablet can
  // be shown under that name below.
  await cloud.sql(
    `insert into korvel.relay_devices (id, till_id, branch_id, seat_type) values ('${tablet}', '${till}', '${owner.branch}', 'kitchen')`,
  );
  const sitting = (id: string, tillId: string) =>
    cloud.sql(
      `insert into korvel_sittings (id, business_id, branch_id, till_id, user_id, proof, began_at)
       values ('${id}', ${place}, '${tillId}', '${owner.user}', 'right', now())`,
    );
  await sitting(sittingId, till);
  // This sitting is at a till that is not the tablet's, so its id exists but proves nothing about
  // what the tablet said.
  await sitting(elsewhere, randomUUID());
  const cancelled = { ...item(3), of: [dish.id], set: { cancelled: true } };
  const off = [{ place: dish.id, name: 'Sisig', quantity: 2, amount: 300 }];
  const told = { ...cancelled, toldBy: tablet };
  const payment = { ...item(4), amount: 0, tenders: [], allowance: 300 };
  // In order: the owner's own cancellation passes, and so does the tablet's with a sitting at its
  // own till. With a sitting elsewhere or none, the two dishes at 150 are doubted as 300. An
  // allowance of 300 passes from the owner and is doubted when the tablet told of it.
  expect([
    await handedIn({ changes: [{ ...cancelled, off }] }),
    await handedIn({ changes: [{ ...told, off, sittingId }] }),
    await handedIn({ changes: [{ ...told, off, sittingId: elsewhere }] }),
    await handedIn({ changes: [told] }),
    await handedIn({ payments: [payment] }),
    await handedIn({ payments: [{ ...payment, toldBy: tablet }] }),
  ]).toEqual([[], [], ['dishes 300'], ['dishes 300'], [], ['discount 300']]);
  // Stored once more by hand, because `handedIn` gives back the doubts and not the order id that
  // the query needs. The entry must name the kitchen as its source and say that it was passed on,
  // although the owner's device sent it.
  const id = await add(owner, 'korvel_orders', { record });
  await change(owner, { id, record }, { changes: [{ ...told, off, sittingId: elsewhere }] });
  const lines = await cloud.sql(
    `select record #>> '{sentBy,name}' as by, record -> 'isPassedOn' as passed from korvel_to_look_at where record ->> 'orderId' = '${id}'`,
  );
  expect(lines).toEqual([{ by: 'Kitchen', passed: true }]);
});

describe('a reward', () => {
  // The customer gets 60 points and a waiting code that costs 60. The sum of points therefore
  // tells the state of the code: 0 when it is used, 60 when it is unused or was given back.
  // `changes` is the SET part of an update, for moving its times.
  const giveCode = async (reward_type: string, snapshot: object, changes = '') => {
    const [claim, customer] = [randomUUID(), randomUUID()];
    const place = `'${owner.business}', '${owner.branch}', '${customer}'`;
    const code = `VAL-${claim.toUpperCase()}`;
    await cloud.sql(
      `insert into korvel_reward_claims (id, business_id, branch_id, customer_id, reward_name, reward_type, claim_code, status, requirement, expires_at, snapshot)
       values ('${claim}', ${place}, 'Reward', '${reward_type}', '${code}', 'pending', 60, now() + interval '30 minutes', '${JSON.stringify(snapshot)}')`,
    );
    await cloud.sql(
      `insert into korvel_loyalty_entries (id, business_id, branch_id, customer_id, action, points_delta, reason, created_at)
       values ('${randomUUID()}', ${place}, 'earned', 60, 'Sold', now())`,
    );
    if (changes) await cloud.sql(`update korvel_reward_claims set ${changes} where id = '${claim}'`);
    const points = async () =>
      (
        await cloud.sql<{ left: number }>(
          `select sum(points_delta)::int as left from korvel_loyalty_entries where customer_id = '${customer}'`,
        )
      )[0]?.left;
    return { code, points };
  };
  const use = (p_claim_code: string, p_transaction_id: string) =>
    cashier.device
      .rpc('korvel_redeem_customer_program_claim_at_pos', { p_claim_code, p_transaction_id })
      .throwOnError();

  test('for a coffee buys one coffee, and no phone', async () => {
    const { code: claimCode } = await giveCode('product', { posItemReference: 'coffee' });
    const free = (productId: string) =>
      saleOf(owner, 0, { items: [lineOf(productId, 0, { claimCode })], payments: [] });
    const [first, second, dear] = [free(coffee), free(coffee), free(phone)];
    await use(claimCode, first.id);
    // The code was redeemed for the first sale. Two coffees are worth 200, one is free, and a cent
    // of tolerance for each of the two lines leaves 99.98.
    expect(await doubtsAbout(first, second)).toEqual(['discount 99.98']);
    // A code for a coffee takes nothing off a phone, so the full 9000 less a cent is doubted.
    expect(await doubtsAbout(dear)).toEqual(['discount 8999.99']);
  });

  const off = (claimCode: string) => ({ id: 'off', label: 'Reward', amount: -50, claimCode });
  // The total is 100 - 50 - paidAhead, and the three lines add up to the same. With nothing paid
  // ahead the deposit and its line are still sent, with an amount of zero.
  const soldWith = (claimCode: string, about: object, paidAhead = 0) => {
    const deposit = { id: 'paid', label: 'Deposit', amount: -paidAhead, isDeposit: true };
    const items = [
      lineOf(coffee, 100),
      lineOf('checkout-fee:off', -50),
      lineOf('checkout-fee:paid', -paidAhead),
    ];
    return saleOf(owner, 50 - paidAhead, { items, additionalCharges: [off(claimCode), deposit], ...about });
  };
  // A refund is sent as two things at once: the sale with its new status and refunded total, and a
  // record of its own that names the sale and how the money went back. The new id and key keep
  // that record apart from the sale it is copied from.
  const payBack = (sale: ReturnType<typeof saleOf>) => {
    const back = {
      ...sale,
      id: randomUUID(),
      idempotencyKey: randomUUID(),
      transactionId: sale.id,
      amount: sale.total,
    };
    const refunded = { ...sale, status: 'refunded', refundedTotal: sale.total, updatedAt: now() };
    return sell(owner, refunded, [{ ...back, tenderAllocations: [{ method: 'cash', amount: sale.total }] }]);
  };
  // `changes` goes to the reward line and not to the coffee, so a test can move the time at which
  // the reward was entered.
  const linesWith = (claimCode: string, changes: object = {}) => [
    { ...item(1), productId: coffee, name: 'Coffee', quantity: 1, unitPrice: 100 },
    {
      ...item(2),
      productId: 'off',
      name: 'Reward',
      quantity: 1,
      unitPrice: -50,
      charge: off(claimCode),
      ...changes,
    },
  ];

  test.each([0, 20, 50])(
    'of money off an order comes back with all that was paid, ₱%d of it ahead',
    async (paidAhead) => {
      const { code, points } = await giveCode('discount', { discountAmount: 50 });
      const id = randomUUID();
      // The code is redeemed for the id of the order before the order exists. That is why the id
      // is made here and the row is inserted directly, as `order` would not let the test choose
      // it.
      await use(code, id);
      const record = {
        ...emptyLists,
        kind: 'advance',
        number: '1',
        createdAt: now(),
        lines: linesWith(code),
      };
      const place = { id, business_id: owner.business, branch_id: owner.branch };
      await cashier.device
        .from('korvel_orders')
        .insert({ ...place, record })
        .throwOnError();
      const paid = saleOf(owner, paidAhead, { items: [lineOf(id, paidAhead)], advanceOrderId: id });
      const rest = soldWith(code, { advanceOrderId: id }, paidAhead);
      // With nothing paid ahead the sale for the share is left out, as there was no such payment.
      expect(await doubtsAbout(...(paidAhead ? [paid, rest] : [rest]))).toEqual([]);
      // Sales of 0 have no money to give back. With 20 ahead, 30 and then 20 are refunded, and the
      // points must still be 0 after the first of them. With 50 ahead the final sale is 0, and the
      // refund of the advance alone brings the 60 points back.
      for (const sale of [rest, paid].filter(({ total }) => total > 0)) {
        expect(await points()).toBe(0);
        await payBack(sale);
      }
      expect(await points()).toBe(60);
    },
  );

  test('of a bill that was stored without a network is used up by the time of its order', async () => {
    // The code was good from three hours until two hours ago. The time below is 9,000,000 ms or
    // two and a half hours ago, which falls inside; the other order keeps the present time and
    // comes too late.
    const old = "created_at = now() - interval '3 hours', expires_at = now() - interval '2 hours'";
    const at = new Date(Date.now() - 9_000_000).toISOString();
    const [inTime, late] = [
      await giveCode('discount', { discountAmount: 50 }, old),
      await giveCode('discount', { discountAmount: 50 }, old),
    ];
    for (const [{ code, points }, entered, left, doubts] of [
      [inTime, { at }, 0, []],
      [late, {}, 60, ['discount 50']],
    ] as const) {
      // The till tells of the sale first.
      const operationalOrderId = randomUUID();
      // The sale names an order that the cloud has not received yet. Its verdict has to wait for
      // the order's own time, so inserting the order first would test something else.
      await sell(cashier, soldWith(code, { operationalOrderId }));
      const record = {
        ...emptyLists,
        kind: 'bill',
        number: '1',
        createdAt: now(),
        lines: linesWith(code, entered),
      };
      const place = { id: operationalOrderId, business_id: owner.business, branch_id: owner.branch };
      await cashier.device
        .from('korvel_orders')
        .insert({ ...place, record })
        .throwOnError();
      // The points are read before the drawer is handed over. In time means the 60 points are
      // spent and nothing is doubted; too late means they stay and the 50 off are asked about.
      expect([await points(), await doubtsAbout()]).toEqual([left, doubts]);
    }
  });

  test('is held by what has yet to arrive, and free once it is taken off its order', async () => {
    const { code, points } = await giveCode('product', { posItemReference: 'coffee' });
    const free = {
      ...item(1),
      productId: coffee,
      name: 'Coffee',
      quantity: 1,
      unitPrice: 0,
      claimCode: code,
    };
    // Nobody calls `use` for this code: storing a bill that carries it is enough to spend the 60
    // points, and cancelling that line gives them back.
    const bill = await order(cashier, [free], 'bill');
    expect(await points()).toBe(0);
    const cancelled = { ...item(2), of: [free.id], set: { cancelled: true } };
    await change(cashier, bill, { changes: [cancelled] });
    expect(await points()).toBe(60);

    const other = await giveCode('product', { posItemReference: 'coffee' });
    // This code was redeemed for some other transaction. A sale that merely carries it and is then
    // voided must not return the points, or the reward could be had again.
    await use(other.code, randomUUID());
    const wrong = saleOf(owner, 0, { items: [lineOf(coffee, 0, { claimCode: other.code })], payments: [] });
    await sell(cashier, wrong);
    await sell(owner, { ...wrong, status: 'voided', updatedAt: now() });
    expect(await other.points()).toBe(0);
  });
});

test('a bill is let off by its own sales and refunds, and goods that came back need a yes', async () => {
  const sisig = { ...item(1), name: 'Sisig', quantity: 30, unitPrice: 300 };
  // Puts one payment on a bill, on a fresh one unless a bill is given, and returns the doubts.
  // `changes` comes after the defaults, so a test can set the id of the payment itself.
  const allowed = async (changes: object, bill?: Awaited<ReturnType<typeof order>>) => {
    await change(cashier, bill ?? (await order(cashier, [sisig], 'bill')), {
      payments: [{ ...item(3), amount: 0, tenders: [], ...changes }],
    });
    return takeDoubts(cloud, owner);
  };
  // One dish of 300 is said to have come back. The cashier's word is not enough for it, nor for
  // letting off the whole bill of 30 x 300 = 9000 with nothing returned.
  expect(await allowed({ returned: { [sisig.id]: 1 }, allowance: 300 })).toEqual(['discount 300']);
  expect(await allowed({ returned: {}, allowance: 9000 })).toEqual(['discount 9000']);

  const dinner = await order(cashier, [sisig], 'bill');
  const part = saleOf(owner, 300, {
    discountTotal: 50,
    total: 250,
    payments: [{ method: 'cash', amount: 250 }],
    operationalOrderId: dinner.id,
  });
  await sell(owner, part);
  // The stored sale has 300 on its lines and 250 paid, so it vouches for an allowance of 50 and no
  // more.
  expect(await allowed({ id: part.id, saleId: part.id, amount: 250, allowance: 50 }, dinner)).toEqual([]);
  // Money that went back lets off as much, and a made-up refund of one sale no bill at all.
  expect(await allowed({ of: part.id, amount: -250, allowance: 250 })).toEqual([]);
  // Money of 10 that went back explains 10 of the 250, and 240 remain. The second round has a new
  // payment id and must not fare better for naming the same sale again.
  for (const _ of [1, 2]) {
    expect(await allowed({ of: part.id, amount: -10, allowance: 250 })).toEqual(['discount 240']);
  }

  // A sale proves what stands on its lines, for one order.
  const of = (id: string, changes: object) => saleOf(owner, 1, { operationalOrderId: id, ...changes });
  const said = (amount: number) => ({ additionalCharges: [{ id: 'said', amount, isDeposit: true }] });
  // This sale names two orders at once, the bill and an advance order, so its discount of 300 must
  // not vouch for the bill.
  const other = {
    advanceOrderId: randomUUID(),
    subtotal: 301,
    discountTotal: 300,
    items: [{ lineTotal: 301 }],
  };
  for (const [changes, paid] of [
    [said(9000), {}],
    [said(-9000), { of: true }],
    [other, {}],
  ] as const) {
    const bill = await order(cashier, [sisig], 'bill');
    const sale = of(bill.id, changes);
    await sell(owner, sale);
    // The case decides whether the payment names the sale as its own or as the one being refunded.
    // Neither a deposit written into the charges nor the sale with two orders covers the allowance
    // of 300, so one doubt is left.
    const named = 'of' in paid ? { of: sale.id } : { saleId: sale.id };
    expect(await allowed({ ...named, amount: 0, allowance: 300 }, bill)).toHaveLength(1);
  }
});

test('what is cut costs so much a metre, and a month at the gym is no work with a price of its own', async () => {
  const goods = { selling_price: 500 };
  const sheet = await add(owner, 'korvel_products', {
    name: 'Sheet',
    unit: 'pcs',
    tracks_meters: true,
    ...goods,
  });
  const month = await add(owner, 'korvel_products', {
    name: 'Gym',
    unit: 'month',
    item_kind: 'service',
    ...goods,
  });
  // Two sheets of 3 metres at 500 a metre cost 3000. Counted by the piece it would be 1000, and a
  // sale at 500 would then be doubted by far less than 2499.99.
  const cut = (total: number) =>
    saleOf(owner, total, { items: [lineOf(sheet, total, { qty: 2, roofing: { lengthMeters: 3 } })] });
  expect(await doubtsAbout(cut(3000), saleOf(owner, 500, { items: [lineOf(month, 500)] }))).toEqual([]);
  expect(await doubtsAbout(cut(500))).toEqual(['discount 2499.99']);
  // A service sold by the month keeps its list price of 500, so selling it for 1 is doubted by 500
  // - 1 less a cent.
  expect(await doubtsAbout(saleOf(owner, 1, { items: [lineOf(month, 1)] }))).toEqual(['discount 498.99']);
});

test('a choice of the menu takes off what the menu says, once', async () => {
  const meal = await add(owner, 'korvel_products', {
    name: 'Meal',
    unit: 'pcs',
    selling_price: 9000,
    item_kind: 'menu_item',
  });
  const options = [{ id: 'no-rice', name: 'No rice', priceDelta: -20 }];
  await add(owner, 'korvel_modifier_groups', { record: { name: 'Rice', options } });
  // The till writes down what the choice takes off and how often it was made, and both can be
  // false. The menu allows 20 once, so the meal may cost 8980: at a total of 1 the doubt is
  // 8978.99, and with the choice 400 times, at 1000, it is 7979.99.
  const without = (priceDelta: number, times = 1) => {
    const modifiers = Array.from({ length: times }, () => ({ id: 'no-rice', name: 'No rice', priceDelta }));
    const total = 9000 + priceDelta * times;
    return saleOf(owner, total, { items: [lineOf(meal, total, { modifiers })] });
  };
  expect(await doubtsAbout(without(-20))).toEqual([]);
  expect(await doubtsAbout(without(-8999))).toEqual(['discount 8978.99']);
  expect(await doubtsAbout(without(-20, 400))).toEqual(['discount 7979.99']);
});

test('a gift card is spent once the sale is there, and one that had not so much is looked at', async () => {
  const p_branch_id = owner.branch;
  const p_details = { id: randomUUID(), type: 'gift_card', amount: 1000 };
  const { data: card } = await owner.device
    .rpc('korvel_make_stored_value_code', { p_branch_id, p_details })
    .throwOnError();
  // The sale's id is the settlement key, which binds the money on the card to that sale. A refusal
  // comes back as `problem` and does not throw.
  const pay = async (p_settlement_key: string, amount: number) => {
    const p_payments = [{ type: 'gift_card', code: card.code, amount }];
    const use = { p_branch_id, p_settlement_key, p_payments };
    return (await cashier.device.rpc('korvel_use_stored_value_codes', use).throwOnError()).data.problem;
  };
  const paidBy = (total: number) =>
    saleOf(owner, total, { payments: [{ method: 'gift_card', amount: total }] });
  const [paid, unpaid] = [paidBy(1000), paidBy(900)];
  // The negative amount is tried first, while the card is still full: it must be refused and must
  // not load the card.
  expect([await pay(paid.id, -1000), await pay(paid.id, 1000)]).toEqual(['too_much', undefined]);
  expect(await doubtsAbout(paid)).toEqual([]);
  // The same sale now says that it took just 1. If that replaced the 1000, there would be 999 on
  // the card and the next payment of 900 would go through; "used_up" shows that the money stays
  // spent.
  await pay(paid.id, 1);
  expect(await pay(unpaid.id, 900)).toBe('used_up');
  expect(await doubtsAbout(unpaid)).toEqual(['no_card 900']);
});

test('a membership that is made one of another program or customer costs its fee', async () => {
  const program = (program_name: string, feeAmount: number) =>
    add(owner, 'korvel_customer_reward_programs', {
      program_type: 'membership',
      program_name,
      status: 'active',
      configuration: { feeAmount },
    });
  const [free, gold] = [await program('Free', 0), await program('Gold', 5000)];
  const [luz, ana] = [
    await add(owner, 'korvel_customers', { customer_name: 'Luz' }),
    await add(owner, 'korvel_customers', { customer_name: 'Ana' }),
  ];
  const card = { card_number: 'ZDR-7', status: 'active', joined_at: now(), expires_at: '2027-01-01' };
  const own = await add(cashier, 'korvel_customer_program_enrollments', {
    ...card,
    customer_id: luz,
    program_id: free,
  });
  const paid = await add(owner, 'korvel_customer_program_enrollments', {
    ...card,
    customer_id: luz,
    program_id: gold,
  });
  // The message is returned instead of thrown, so that a refused update and an accepted one can be
  // compared in the same way; undefined means accepted.
  const become = async (id: string, changes: object) =>
    (await cashier.device.from('korvel_customer_program_enrollments').update(changes).eq('id', id)).error
      ?.message;
  // Moving the free membership to the program with a fee of 5000, or a paid one to another
  // customer, is refused because no such fee was taken in. A new card number changes neither and
  // goes through.
  expect(await become(own, { program_id: gold })).toMatch('in no drawer');
  expect(await become(paid, { customer_id: ana })).toMatch('in no drawer');
  expect(await become(paid, { card_number: 'ZDR-8' })).toBeUndefined();
});

test('the cloud takes the points of a voided sale back, and a staff meal is owed until its money went back', async () => {
  const customer_id = await add(owner, 'korvel_customers', { customer_name: 'Luz' });
  await add(owner, 'korvel_customer_reward_programs', {
    program_type: 'points',
    program_name: 'Points',
    status: 'active',
    configuration: { spendAmount: 100, pointsEarned: 1 },
  });
  const sale = saleOf(owner, 5000, { customerId: customer_id });
  await sell(cashier, sale);
  // The rule gives 1 point for each 100 spent, so 5000 earns 50. No device sends an entry that
  // takes them back: the void of the sale alone has to bring the sum to 0.
  const earned = { action: 'earned', points_delta: 50, reason: 'Sold', created_at: now() };
  await add(cashier, 'korvel_loyalty_entries', { ...earned, customer_id, transaction_id: sale.id });
  await sell(cashier, { ...sale, status: 'voided', updatedAt: now() });
  const [points] = await cloud.sql(
    `select sum(points_delta)::int as left from korvel_loyalty_entries where customer_id = '${customer_id}'`,
  );
  expect(points).toEqual({ left: 0 });

  const staffEmployeeId = await add(owner, 'korvel_employees', { full_name: 'Ben Lim', role_id: 'cashier' });
  const meal = saleOf(owner, 120, {
    staffVoucherKind: 'staff_charge',
    staffEmployeeId,
    payrollDeductionScheduleId: 'meal',
  });
  await sell(cashier, meal);
  // The sale is marked as refunded, but no refund record goes with it as it does in `payBack`. The
  // debt of 120 therefore has to stay.
  await sell(cashier, { ...meal, status: 'refunded', refundedTotal: 120, updatedAt: now() });
  const owed = await cloud.sql(
    `select (record -> 'total')::float as total from korvel_payroll_charges where id = korvel.meal_debt_id('${meal.id}')`,
  );
  expect(owed).toEqual([{ total: 120 }]);
});

test('the points of a voided sale are taken back once, in whatever order devices tell a cloud that was put back', async () => {
  // The tail of an insert: action, points, value, rule and metadata, in the order of the column
  // list below. The till's reversal says how it was counted and the cloud's does not, yet both
  // take back the same point.
  const earned = "'earned', 1, null, null, null";
  const byTill = `'reversed', -1, 122.8, '{"earnRule": {"points": 1, "spendAmount": 100}}', '{"saleTotal": 122.8}'`;
  const byCloud = "'reversed', -1, null, null, null";
  // The earned entry comes last in two of these and first in the other two. The reversals may thus
  // arrive before there is anything to reverse, and in either order.
  const orders = [
    [byTill, byCloud, earned],
    [byCloud, byTill, earned],
    [earned, byTill, byCloud],
    [earned, byCloud, byTill],
  ];
  const left: unknown[] = [];
  for (const entries of orders) {
    // A customer of their own for each order keeps the sums apart, and the same id in the
    // transaction ties the three entries to one voided sale.
    const customer = randomUUID();
    for (const entry of entries) {
      // One statement for each entry, since the order of arrival is what is being tested.
      await cloud.sql(`insert into korvel_loyalty_entries (id, business_id, branch_id, customer_id, transaction_id, reason, created_at,
          action, points_delta, points_value, rule_snapshot, metadata)
        values (gen_random_uuid(), '${owner.business}', '${owner.branch}', '${customer}', 'voided ${customer}', 'Wrong', now(), ${entry})`);
    }
    left.push(
      ...(await cloud.sql(
        `select sum(points_delta)::int as left from korvel_loyalty_entries where customer_id = '${customer}'`,
      )),
    );
  }
  // Counting both reversals would give 1 - 1 - 1 = -1, so 0 shows that one of them had no effect.
  expect(left).toEqual(orders.map(() => ({ left: 0 })));
});

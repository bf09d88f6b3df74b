/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { expiryCases } from '@/apps/korvel/offline/inventory/testing/expiryCases';
import { seeded } from '@/apps/korvel/testing/schedule';
import { openShop } from '@/cloud/testing/openShop';
import { TestCloud } from '@/cloud/testing/testCloud';

/**
 * One thing that happened in the shop, at its true minute since the start. The till and isMistake
 * serve the test only and are taken off before sending.
 */
interface Moved {
  minute: number;
  till: number;
  type: 'sale' | 'purchase' | 'stock_count';
  /**
   * Signed: goods that leave are negative. For a count it is an arbitrary number that onTheShelf
   * never adds, so the cloud must go by counted instead.
   */
  quantityDelta: number;
  /**
   * Set for counts only; its presence is what makes onTheShelf treat an entry as one.
   */
  counted?: number;
  sourceId?: string;
  /** A delivery that was a mistake, or what took it back. */
  isMistake?: boolean;
}

/** A morning of three tills, some of whose deliveries are taken back a little later. */
function morning(random: () => number): Moved[] {
  const upTo = (most: number) => 1 + Math.floor(random() * most);
  // Drawn once for the whole morning, so that many mornings have no count at all and depend on
  // their first delivery. In those, the chances below 0.15 become sales.
  const isCounted = random() < 0.4;
  // Four to nine events, ten minutes apart. A mistaken delivery yields two entries, hence flatMap.
  return Array.from({ length: 3 + upTo(6) }, (_, index) => index * 10).flatMap((minute): Moved[] => {
    const [till, chance] = [upTo(3), random()];
    if (chance < 0.15 && isCounted) {
      return [{ minute, till, type: 'stock_count', quantityDelta: upTo(30) - 10, counted: upTo(20) }];
    }
    if (chance < 0.65) return [{ minute, till, type: 'sale', quantityDelta: -upTo(5) }];
    const sourceId = `purchase:${randomUUID()}:line:0-10:receipt`;
    const isMistake = random() < 0.4;
    const delivery: Moved = { minute, till, type: 'purchase', quantityDelta: 10, sourceId, isMistake };
    // Fifteen minutes put the return between two events: a delivery at 20 goes back at 35, after
    // the event at 30. No two entries share a minute, and a count can fall between the two. The
    // copy keeps isMistake, so both can be left out together.
    const back = { ...delivery, minute: minute + 15, quantityDelta: -10, sourceId: `${sourceId}:back` };
    return isMistake ? [delivery, back] : [delivery];
  });
}

/** The last count and what moved since; else what came and went since the first delivery; else nobody knows. */
function onTheShelf(moved: readonly Moved[]): number | null {
  // The list must be sorted by minute, because the last count and the first delivery are found by
  // position.
  const counts = moved.filter(({ counted }) => counted !== undefined);
  const sumOf = (list: readonly Moved[]) => list.reduce((sum, { quantityDelta }) => sum + quantityDelta, 0);
  const last = counts.at(-1);
  // A count of 12 at minute 20 and a sale of 3 at 30 give 9. Mistakes stay in here: if a wrong
  // delivery was on the shelf when it was counted, its return afterwards has to be subtracted.
  if (last) return (last.counted ?? 0) + sumOf(moved.filter(({ minute }) => minute > last.minute));
  // Without a count, a delivery and its return cancel out, and a mistaken one must not pass for
  // the first delivery.
  const real = moved.filter(({ isMistake }) => !isMistake);
  const first = real.findIndex(({ type }) => type === 'purchase');
  // Sales before the first delivery came from stock that nobody knows: a sale of 2, a delivery of
  // 10 and a sale of 3 give 7.
  return first < 0 ? null : sumOf(real.slice(first));
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** How far clocks were wrong when something was entered, and when it was sent. Tills notice what is more than ten minutes. */
const clocks = [
  { entered: 0, sent: 0 },
  { entered: -5 * MINUTE, sent: -5 * MINUTE },
  { entered: -31 * DAY, sent: -31 * DAY },
  { entered: 0, sent: 31 * DAY },
  { entered: 0, sent: -31 * DAY },
];

test('the stock is what lies on the shelf, in whatever order three tills tell of a morning, and by whatever clocks', async () => {
  const cloud = await TestCloud.start();
  const { device, business: businessId, branch: branchId } = await openShop(cloud);
  // A day back, so that the whole morning, at most 95 minutes long, is over by the true clock.
  const start = Date.now() - DAY;
  // Each seed has its own product, so all mornings can share one shop. SCHEDULES sets how many are
  // tried.
  for (let seed = 1; seed <= Number(process.env.SCHEDULES ?? 40); seed += 1) {
    const random = seeded(seed);
    const productId = randomUUID();
    // A return directly follows its delivery in the list although other events lie between them,
    // so the list has to be put in order first.
    const moved = morning(random).sort((a, b) => a.minute - b.minute);
    // One queue for each till. A till tells of its own entries in order; only the turns between
    // tills are random.
    const unsent = [1, 2, 3].map((till) => moved.filter((each) => each.till === till));
    // A till keeps one clock for the whole morning. The fallback is for the type checker, as the
    // index is always in range.
    const clockOf = unsent.map(() => clocks[Math.floor(random() * clocks.length)] ?? { entered: 0, sent: 0 });
    while (unsent.some((queue) => queue.length > 0)) {
      const sender = Math.floor(random() * 3);
      const { entered, sent } = clockOf[sender] ?? { entered: 0, sent: 0 };
      // Takes one to three entries off the front. A till with nothing left gives an empty batch,
      // which is skipped below.
      const queue = unsent[sender]?.splice(0, 1 + Math.floor(random() * 3)) ?? [];
      const p_movements = queue.map(({ minute, till: _, isMistake: __, ...movement }) => {
        const createdAt = new Date(start + minute * MINUTE + entered).toISOString();
        const countedAt = movement.counted === undefined ? undefined : createdAt;
        // True only for the clock that was 31 days behind at entry; five minutes stay under the
        // limit. Otherwise it is undefined, which JSON leaves out, so the field is not sent at
        // all.
        const isDateDoubtful = entered < -10 * MINUTE || undefined;
        const dated = { createdAt, countedAt, isDateDoubtful };
        return { ...movement, id: randomUUID(), businessId, branchId, productId, ...dated };
      });
      // The present as the till's clock shows it, which may be a month off in either direction.
      const p_sent_at = new Date(Date.now() + sent).toISOString();
      if (p_movements.length === 0) continue;
      await device.rpc('korvel_record_stock', { p_movements, p_sent_at }).throwOnError();
    }
    const [level] = await cloud.sql<{ stock: number | null }>(
      `select korvel.counted_stock(level)::float as stock from korvel_inventory level where product_id = '${productId}'`,
    );
    // The seed stands on both sides so that a failure prints it and the morning can be found
    // again.
    expect([seed, level?.stock]).toEqual([seed, onTheShelf(moved)]);
  }
  await cloud.stop();
});

test('what is called off comes back, whichever till tells first, and a line no more often than it left', async () => {
  const cloud = await TestCloud.start();
  const { device, business, branch } = await openShop(cloud);
  const createdAt = new Date().toISOString();
  const item = (id: string) => ({ id, seq: 1, at: createdAt, deviceId: 'till' });
  // The line is the first letter of the id: three turns for a, two for b, matching the movements
  // in moved.
  const turns = ['a:1', 'a:2', 'a:3', 'b:1', 'b:2'].map((id) => ({ ...item(id), lineId: id.charAt(0) }));
  const lists = { sends: [], payments: [], releases: [], changes: [], receipts: [] };
  /** Sent, called off and sent again; sent and called off. */
  const moved = [
    { lineId: 'a', sourceId: 'a', type: 'sale', quantityDelta: -2 },
    { lineId: 'a', sourceId: 'a', type: 'void_reversal', quantityDelta: 2 },
    { lineId: 'a', sourceId: 'a-2', type: 'sale', quantityDelta: -2 },
    { lineId: 'b', sourceId: 'b', type: 'sale', quantityDelta: -2 },
    { lineId: 'b', sourceId: 'b', type: 'void_reversal', quantityDelta: 2 },
  ];
  const random = seeded(1);
  for (let time = 1; time <= 30; time += 1) {
    const [orderId, productId] = [randomUUID(), randomUUID()];
    const beer = { productId, name: 'Beer', quantity: 2, unitPrice: 60 };
    const lines = ['a', 'b'].map((id) => ({ ...item(id), ...beer }));
    const record = { ...lists, lines, turns, kind: 'bill', number: '1', createdAt };
    const row = { id: orderId, business_id: business, branch_id: branch, record, updated_at: createdAt };
    await device.from('korvel_orders').insert(row).throwOnError();
    const about = { orderId, productId, businessId: business, branchId: branch, createdAt };
    // Sorting by a random place shuffles the five movements, so a return is often told before the
    // sale it belongs to. The place is removed before sending.
    const told = moved
      .map((movement) => ({ ...about, ...movement, id: randomUUID(), place: random() }))
      .sort((a, b) => a.place - b.place)
      .map(({ place: _, ...movement }) => movement);
    let waiting = told;
    // The limit ends the loop if the cloud keeps refusing; waiting is then not empty and the check
    // below fails.
    for (let round = 0; waiting.length > 0 && round < 20; round += 1) {
      const p_movements = waiting.slice(0, 1 + Math.floor(random() * 2));
      const { data } = await device.rpc('korvel_record_stock', { p_movements }).throwOnError();
      const refused = new Set(data.failures.map(({ id }: { id: string }) => id));
      // Refused movements go to the back of the queue and are tried again once others have been
      // told.
      waiting = [...waiting.slice(p_movements.length), ...p_movements.filter(({ id }) => refused.has(id))];
    }
    // Line a is out by 2 - 2 + 2 = 2 and line b by 2 - 2 = 0. The sum is negated, so 2 is expected
    // in every order.
    const [{ out } = { out: 0 }] = await cloud.sql<{ out: number }>(
      `select -sum(quantity_delta)::float as out from korvel_inventory_movements where record_payload ->> 'orderId' = '${orderId}'`,
    );
    const order = told.map(({ sourceId, type }) => `${sourceId} ${type}`);
    expect({ order, waiting, out }).toEqual({ order, waiting: [], out: 2 });
  }
  await cloud.stop();
});

test('what comes back of an order holds up no device, though the till that sent the goods is lost, or another has told of the same return', async () => {
  const cloud = await TestCloud.start();
  const { device, business, branch } = await openShop(cloud);
  const createdAt = new Date().toISOString();
  const item = (id: string) => ({ id, seq: 1, at: createdAt, deviceId: 'till' });
  const [orderId, productId] = [randomUUID(), randomUUID()];
  const lines = [{ ...item('a'), productId, name: 'Beer', quantity: 2, unitPrice: 60 }];
  // Sent, called off and sent again, so 2 are out in the end.
  const turns = ['a:1', 'a:2', 'a:3'].map((id) => ({ ...item(id), lineId: 'a' }));
  // Two payments both bring back the same 2 of line a, as if two tills had each recorded the one
  // return.
  const payments = ['first', 'second'].map((id) => ({
    ...item(id),
    amount: 0,
    tenders: [],
    returned: { a: 2 },
  }));
  const lists = { lines, turns, payments, sends: [], releases: [], changes: [], receipts: [] };
  const record = { ...lists, kind: 'bill', number: '1', createdAt };
  const row = { id: orderId, business_id: business, branch_id: branch, record, updated_at: createdAt };
  await device.from('korvel_orders').insert(row).throwOnError();
  // Sends a single movement and reports whether it was taken. The stock is the sum of all
  // movements of the product, including any that the cloud adds by itself.
  const tell = async (type: string, quantityDelta: number, sourceId: string) => {
    const about = { orderId, productId, businessId: business, branchId: branch, createdAt, lineId: 'a' };
    const p_movements = [{ ...about, id: randomUUID(), type, quantityDelta, sourceId }];
    const { data } = await device.rpc('korvel_record_stock', { p_movements }).throwOnError();
    const [{ stock } = { stock: 0 }] = await cloud.sql<{ stock: number }>(
      `select sum(quantity_delta)::float as stock from korvel_inventory_movements where product_id = '${productId}'`,
    );
    return { isTaken: data.failures.length === 0, stock };
  };
  // The reversal is taken before its sale is known, yet the sum is 0 and not 2. When the sale
  // follows, the sum stays 0, so the goods do not leave twice.
  expect(await tell('void_reversal', 2, 'a')).toEqual({ isTaken: true, stock: 0 });
  // The till is found again.
  expect(await tell('sale', -2, 'a')).toEqual({ isTaken: true, stock: 0 });
  // Brought back by the customer, before the till that handed it out has told of that.
  expect(await tell('customer_return', 2, 'first-a')).toMatchObject({ isTaken: false });
  expect(await tell('sale', -2, 'a-2')).toEqual({ isTaken: true, stock: -2 });
  // Refused a moment ago and now taken, since the second sending is known: -2 + 2 = 0. A source id
  // joins the payment and the line.
  expect(await tell('customer_return', 2, 'first-a')).toEqual({ isTaken: true, stock: 0 });
  // Taken, so that the device need not send it again, but without effect: the 2 are already back,
  // and adding them once more would give 2.
  expect(await tell('customer_return', 2, 'second-a')).toEqual({ isTaken: true, stock: 0 });
  // No return of the order says so.
  expect(await tell('customer_return', 2, 'third-a')).toMatchObject({ isTaken: false });
  await cloud.stop();
});

test('the cloud reads an expiry as devices do', async () => {
  const cloud = await TestCloud.start();
  const texts = JSON.stringify(expiryCases.map(([typed]) => typed));
  // The ordinality keeps each answer at the place of its text, which the comparison by index below
  // depends on.
  const read = await cloud.sql<{ day: string | null }>(
    `select korvel.expiry_day(typed) as day from jsonb_array_elements_text('${texts}') with ordinality list(typed, place) order by place`,
  );
  // The database says null for a text that it cannot read as a day, where the shared cases have
  // undefined.
  expect(read.map(({ day }, index) => [expiryCases[index]?.[0], day ?? undefined])).toEqual(expiryCases);
  await cloud.stop();
});

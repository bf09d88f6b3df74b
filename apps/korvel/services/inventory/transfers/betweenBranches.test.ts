/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import {
  openTestBusiness,
  sessionOf,
  type TestTill,
  until,
  type Worker,
} from '@/apps/korvel/testing/openTestBusiness';
import { seeded } from '@/apps/korvel/testing/schedule';
import { hire } from '@/cloud/testing/openShop';

/**
 * The type imports load nothing; the modules themselves are required only when this runs. What it
 * returns is what the tests reach as `own` on a till, so a function that a test needs there has to
 * be added to the object below.
 */
const load = () => {
  const { createTransfer }: typeof import('./createTransfer') = require('./createTransfer');
  const receiving: typeof import('./receivingSteps') = require('./receivingSteps');
  const sending: typeof import('./sendingSteps') = require('./sendingSteps');
  const { inventoryTransfers }: typeof import('@/apps/korvel/offline/inventory/transfers/transferRecords') =
    require('@/apps/korvel/offline/inventory/transfers/transferRecords');
  const { levelsOf, recordStock }: typeof import('@/apps/korvel/offline/inventory/stockLedger') =
    require('@/apps/korvel/offline/inventory/stockLedger');
  const { createProduct }: typeof import('@/apps/korvel/services/catalog/goodsWrites') =
    require('@/apps/korvel/services/catalog/goodsWrites');
  const { permanentlyDeleteCatalogItems }: typeof import('@/apps/korvel/services/catalog/catalogDeletes') =
    require('@/apps/korvel/services/catalog/catalogDeletes');
  const { searchLocalProducts }: typeof import('@/apps/korvel/offline/catalog/catalogSearch') =
    require('@/apps/korvel/offline/catalog/catalogSearch');
  const { branchService }: typeof import('@/apps/korvel/services/workspace/branchService') =
    require('@/apps/korvel/services/workspace/branchService');
  const { enterWorkplace }: typeof import('@/apps/korvel/services/session/workplace') =
    require('@/apps/korvel/services/session/workplace');
  const { statusOf }: typeof import('@/apps/korvel/offline/inventory/transfers/transferStatus') =
    require('@/apps/korvel/offline/inventory/transfers/transferStatus');
  const { stockOfTransfer }: typeof import('@/apps/korvel/offline/inventory/transfers/transferStock') =
    require('@/apps/korvel/offline/inventory/transfers/transferStock');
  const { pageTransfers }: typeof import('./transferList') = require('./transferList');
  return {
    ...receiving,
    ...sending,
    createTransfer,
    inventoryTransfers,
    stockOfTransfer,
    pageTransfers,
    levelsOf,
    recordStock,
    statusOf,
    enterWorkplace,
    ...branchService,
    createProduct,
    permanentlyDeleteCatalogItems,
    searchLocalProducts,
  };
};
type Till = TestTill<ReturnType<typeof load>>;

/**
 * One business serves all tests. They stay apart because each calls openBranches, which makes two
 * branches with new ids, and stock is counted per branch.
 */
let business: Awaited<ReturnType<typeof openTestBusiness<ReturnType<typeof load>>>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
// When beforeAll fails there is no business yet; without the `?.` a second error would hide the
// first.
afterAll(() => business?.end());

/** Two branches with a manager and a device each; the first has 100 bottles, 10 of which expire in June. */
async function openBranches() {
  const { cloud, shop, openTill } = business;
  const places = [randomUUID(), randomUUID()];
  // The empty defaults only satisfy the type of `places[0]`, which may be undefined to the
  // compiler; both calls below pass an id and a name.
  const open = async (branch = '', name = '') => {
    await cloud.sql(
      `insert into korvel_branches (id, business_id, branch_name) values ('${branch}', '${shop.business}', '${name}')`,
    );
    const role = 'branch_sales_manager';
    const worker: Worker = { ...(await hire(cloud, { ...shop, branch }, role)), role };
    return worker;
  };
  const workers = [await open(places[0], 'Makati'), await open(places[1], 'Cebu')];
  // Each call opens one more device, also for a worker who already has one. openOthers relies on
  // that to give both managers a second till.
  async function workOn(worker: Worker) {
    const till: Till = await openTill(undefined, worker);
    await till.own.enterWorkplace(sessionOf(worker));
    // The form does the same when it opens.
    await till.own.listTransferBranches(worker.business);
    return { ...till, branch: { businessId: worker.business, branchId: worker.branch } };
  }
  // Promise.all keeps the order of `workers`, so the first till is Makati's even if Cebu's opens
  // sooner.
  const tills = await Promise.all(workers.map(workOn));
  const [makati, cebu] = tills;
  if (!makati || !cebu) throw new Error('No branches.');
  // Only Makati gets the product. Cebu has no goods of that name until a transfer brings them, or
  // a test creates them there.
  const product = await makati.own.createProduct({
    ...makati.branch,
    categoryId: '',
    name: 'Suka',
    unit: 'bottle',
    barcode: '4800016',
    sellingPrice: 25,
  });
  const [item] = await makati.own.searchLocalProducts(makati.branch);
  if (!item) throw new Error('No goods.');
  // Shared by both movements below, which differ in quantity, cost and lot.
  const purchase = { ...makati.branch, productId: product.id, type: 'purchase' as const };
  const details = {
    expiryDate: '2027-06-01',
    source: 'purchase' as const,
    receivedAt: '2026-12-01T00:00:00Z',
  };
  // 90 bottles at 12 without a lot, and 10 in the lot `june`, make 100. The tests count on the
  // expiring ones leaving first: of 30 sent, 10 are from June and 20 are not, so Makati keeps 70
  // with none in a lot.
  await makati.own.recordStock([
    { ...purchase, quantityDelta: 90, unitCost: 12 },
    { ...purchase, quantityDelta: 10, lots: [{ lotId: 'june', quantityDelta: 10, details }] },
  ]);
  const send = (quantity: number) =>
    makati.own.createTransfer({
      kind: 'transfer',
      sourceBranchId: makati.branch.branchId,
      targetBranchId: cebu.branch.branchId,
      lines: [{ item, quantity }],
    });
  // Undefined as long as the device has not got the transfer, so a caller can poll this until it
  // arrives.
  const statusAt = async ({ own, branch }: typeof makati, id: string) => {
    const transfer = await own.inventoryTransfers.get({ businessId: branch.businessId }, id);
    return transfer && own.statusOf(transfer);
  };
  /** The stock of a branch, as its device shows it. */
  const stockAt = async ({ own, branch }: typeof makati) => {
    // Looks for the goods by name and not by Makati's product id, and gives 0 when the branch has
    // none, as Cebu before its first delivery.
    const [found] = await own.searchLocalProducts({ ...branch, query: 'suka' });
    const [level] = found ? await own.levelsOf(branch, [found]) : [];
    return level?.quantity ?? 0;
  };
  // Three counts by the cloud that are kept separately: the stock of the levels, the sum of their
  // lots, and the sum of all movements. First and third must be equal; the second is lower when
  // some goods have no lot. A branch without rows gives zeros.
  const countedIn = async ({ branch }: typeof makati) => {
    const [row] = await cloud.sql<{ stock: string; lots: string; sum: string }>(
      `select coalesce(sum(current_stock), 0) as stock,
         (select coalesce(sum((lot ->> 'quantity')::numeric), 0) from korvel_inventory level,
           jsonb_each(level.lots) l(id, lot) where level.branch_id = '${branch.branchId}') as lots,
         (select coalesce(sum(quantity_delta), 0) from korvel_inventory_movements where branch_id = '${branch.branchId}') as sum
       from korvel_inventory where branch_id = '${branch.branchId}'`,
    );
    return [Number(row?.stock), Number(row?.lots), Number(row?.sum)];
  };
  /** Everybody, and the cloud, agree on what both branches have, and on the part of it that expires. */
  const end = (stock: [number, number], lots: [number, number]) =>
    until(async () => {
      const now = [
        await stockAt(makati),
        await stockAt(cebu),
        await countedIn(makati),
        await countedIn(cebu),
      ];
      // Compared as text because arrays are never equal by `===`. For `end([70, 0], [0, 0])` the
      // awaited value is [70, 0, [70, 0, 70], [0, 0, 0]]: both tills, then the three counts of
      // each branch.
      return (
        JSON.stringify(now) ===
        JSON.stringify([...stock, [stock[0], lots[0], stock[0]], [stock[1], lots[1], stock[1]]])
      );
    });
  return {
    makati,
    cebu,
    /** The owner at the first branch, on a device that has never seen the other one. */
    openOwner: () => workOn({ ...shop, branch: makati.branch.branchId, role: 'owner' }),
    send,
    statusAt,
    stockAt,
    countedIn,
    end,
    openOthers: () => Promise.all(workers.map(workOn)),
  };
}

test('goods go to the other branch with their expiry, whoever is without a network meanwhile', async () => {
  const { makati, cebu, send, statusAt, stockAt, countedIn, end } = await openBranches();
  makati.setOnline(false);
  const { id } = await send(30);
  // Without a network the till takes the 30 off its own stock at once, 100 - 30 = 70.
  expect([await statusAt(makati, id), await stockAt(makati)]).toEqual(['transfer_sent', 70]);
  makati.setOnline(true);
  await until(async () => (await statusAt(cebu, id)) === 'transfer_sent');
  // Goods on their way are in neither stock: 70 and 0, not 100 together. The June lot has left
  // Makati with them.
  await end([70, 0], [0, 0]);

  // Cebu's messages arrive, and the answers to them get lost.
  cebu.line.loseAnswersFrom('korvel_record_stock');
  const [line] = (await cebu.own.receiveTransfer(id)).items;
  expect([await statusAt(cebu, id), await stockAt(cebu)]).toEqual(['received_match', 30]);
  // Only waits until the 30 have reached the cloud. That they were not counted twice shows in the
  // sums further down, where Cebu must end with exactly 28.
  await until(async () => (await countedIn(cebu))[0] === 30);
  // The goods have cost there what they had cost here.
  const { branchId } = cebu.branch;
  const cost = `select (cost -> 'unit')::float as unit from korvel_inventory where branch_id = '${branchId}'`;
  expect(await business.cloud.sql(cost)).toEqual([{ unit: 12 }]);
  cebu.setOnline(false);
  await cebu.own.correctReceivedQuantities(id, { [line?.id ?? '']: 28 });
  cebu.setOnline(true);
  await until(async () => (await statusAt(makati, id)) === 'correction');
  // The 2 missing bottles come off Cebu's goods without a lot, so 10 from June remain, and they
  // are not given back to Makati, which stays at 70.
  await end([70, 28], [0, 10]);
  await makati.own.confirmReceiverCorrection(id);
  await until(async () => (await statusAt(cebu, id)) === 'revised');
});

test.each([
  ['the sender', 'makati'],
  ['the receiver', 'cebu'],
] as const)(
  'a transfer that one cancels while the other receives it was received, and %s comes back first',
  async (_, first) => {
    const { makati, cebu, send, statusAt, stockAt, end } = await openBranches();
    const { id } = await send(30);
    await until(async () => (await statusAt(cebu, id)) === 'transfer_sent');
    // Both go offline only after Cebu knows the transfer, so that each can take its step without
    // hearing of the other's.
    for (const till of [makati, cebu]) till.setOnline(false);
    await makati.own.cancelInTransit(id);
    await cebu.own.receiveTransfer(id);
    // For now the 30 exist twice, back in Makati and received in Cebu, 130 in all. The end of the
    // test shows that this is settled.
    expect([await stockAt(makati), await stockAt(cebu)]).toEqual([100, 30]);
    const [one, other] = first === 'makati' ? [makati, cebu] : [cebu, makati];
    one.setOnline(true);
    // The first till must have sent everything before the other connects, or the order that this
    // case is named for would be left to chance.
    await until(async () => !(await one.hasUnsent()));
    other.setOnline(true);
    // Receiving wins in either order: the cancelled 30 leave Makati again, with the June lot among
    // them.
    await end([70, 30], [0, 10]);
    // The stock and the transfer reach a till one after the other.
    for (const till of [makati, cebu])
      await until(async () => (await statusAt(till, id)) === 'received_match');
  },
  120_000,
);

test('goods that a branch has deleted for good and is sent again are as many as came then', async () => {
  const { cebu, send, statusAt, end } = await openBranches();
  // Sent one after the other, so the first 30 take the whole June lot and the second 20 have none
  // of it.
  const [first, second] = [await send(30), await send(20)];
  await until(async () => (await statusAt(cebu, second.id)) === 'transfer_sent');
  await cebu.own.receiveTransfer(first.id);
  await end([50, 30], [0, 10]);
  // Offline, so that the deletion and the second delivery are both done before the cloud hears of
  // either.
  cebu.setOnline(false);
  const [{ productId } = { productId: '' }] = await cebu.own.searchLocalProducts(cebu.branch);
  await cebu.own.permanentlyDeleteCatalogItems({ ...cebu.branch, productIds: [productId], variantIds: [] });
  await cebu.own.receiveTransfer(second.id);
  cebu.setOnline(true);
  // 20 and not 50: the deleted 30 do not return with the new delivery, nor does their June lot.
  await end([50, 20], [0, 0]);
});

test('goods that are called back come back as far as they are not sold, whoever has seen that shelf', async () => {
  const { makati, cebu, openOwner, send, statusAt, end } = await openBranches();
  const { id } = await send(30);
  await until(async () => (await statusAt(cebu, id)) === 'transfer_sent');
  await cebu.own.receiveTransfer(id);
  const [sold] = await cebu.own.searchLocalProducts(cebu.branch);
  const sale = { ...cebu.branch, productId: sold?.productId ?? '', type: 'sale' as const };
  // Of the 30 received, 7 are sold, and those from June go first: 23 remain, 3 of them in the lot.
  await cebu.own.recordStock([{ ...sale, quantityDelta: -7 }]);
  await end([70, 23], [0, 3]);

  const owner = await openOwner();
  // The owner's device must know the transfer before it goes offline; otherwise the refusal below
  // could come from a transfer that was not found.
  await until(async () => (await statusAt(owner, id)) === 'received_match');
  owner.setOnline(false);
  await expect(owner.own.resolveTransfer(id, 'recall', 'Needed here')).rejects.toThrow('Connect');
  owner.setOnline(true);
  await owner.own.resolveTransfer(id, 'recall', 'Needed here');
  // Only the 23 unsold come back, 70 + 23 = 93, and the 3 left from June are in their lot again.
  await end([93, 0], [3, 0]);
  await until(async () => (await statusAt(makati, id)) === 'resolved_recall');
});

test('an owner who receives for another branch puts the goods to those that lie there, or hears that they cannot be read', async () => {
  const { makati, cebu, openOwner, send, statusAt, stockAt } = await openBranches();
  const suka = {
    ...cebu.branch,
    categoryId: '',
    name: 'Suka',
    unit: 'bottle',
    sellingPrice: 30,
    costPrice: 5,
  };
  // Cebu has a Suka of its own, with another product id and a price list cost of 5. The delivery
  // has to join it.
  const { id: productId } = await cebu.own.createProduct(suka);
  await cebu.own.recordStock([{ ...cebu.branch, productId, type: 'purchase', quantityDelta: 3 }]);
  const { id } = await send(4);
  const owner = await openOwner();
  await until(async () => (await statusAt(owner, id)) === 'transfer_sent');
  owner.setOnline(false);
  await expect(owner.own.receiveTransfer(id)).rejects.toThrow('cannot read now what Cebu has in stock');
  owner.setOnline(true);
  await owner.own.receiveTransfer(id);
  await until(async () => (await stockAt(cebu)) === 7);
  // The 4 were added to the Suka that lay there; a second product of that name would make this 2.
  expect(await cebu.own.searchLocalProducts({ ...cebu.branch, query: 'suka' })).toHaveLength(1);
  expect(await stockAt(makati)).toBe(96);
  // The 3 that lay there keep their cost by the price list, and the 4 what they had cost in Makati.
  const levels = () => cebu.own.levelsOf(cebu.branch, [{ productId }]);
  // The average of both: (3 × 5 + 4 × 12) / 7 = 63 / 7 = 9.
  await until(async () => (await levels())[0]?.cost?.unit === 9);
});

// SEED=7 SCHEDULES=20 tries others.
const first = Number(process.env.SEED ?? 1);
/**
 * SEED=7 with SCHEDULES=20 gives the seeds 7 to 26; without them there is one run, with seed 1.
 */
const seeds = Array.from({ length: Number(process.env.SCHEDULES ?? 1) }, (_, index) => first + index);

test.each(seeds)(
  'whatever four devices do to transfers in between, everybody ends with what they come to (%i)',
  async (seed) => {
    const { makati, cebu, send, stockAt, countedIn, openOthers } = await openBranches();
    // Two devices for each branch, so changes also meet between two tills of the same shelf.
    const devices = [makati, cebu, ...(await openOthers())];
    const chance = seeded(seed);
    const random = (below: number) => Math.floor(chance() * below);
    // At most 104 transfers can come about, 4 beforehand and one in each of 100 steps, so one page
    // of 500 is meant to hold them all.
    const listOf = async ({ own, branch }: typeof makati) =>
      (await own.pageTransfers(branch, { limit: 500 })).records;
    // Exactly two of the four show 100, which are Makati's; Cebu's have nothing yet.
    await until(
      async () => (await Promise.all(devices.map(stockAt))).filter((stock) => stock === 100).length === 2,
    );
    // Cebu can send some back.
    for (let sent = 0; sent < 4; sent += 1) await send(10);
    await until(async () => (await Promise.all(devices.map(listOf))).every((known) => known.length === 4));
    for (let step = 0; step < 100; step += 1) {
      const device = devices[random(devices.length)] ?? makati;
      const { own, branch, line: network } = device;
      const known = await listOf(device);
      const transfer = known[random(known.length)];
      const [line] = transfer?.items ?? [];
      if (!transfer || !line) continue;
      const { id } = transfer;
      // From 1 to 12, while the first transfers have 10 each, so a count can fall short of what
      // was sent or exceed it.
      const count = { [line.id]: 1 + random(12) };
      const shelf = await own.searchLocalProducts({ ...branch, query: 'suka' });
      const other = branch.branchId === makati.branch.branchId ? cebu : makati;
      // Functions, so that only the one drawn below runs. Many do not fit the transfer's state or
      // the device's branch, and are expected to be refused.
      const changes = [
        () =>
          own.createTransfer({
            kind: 'transfer',
            sourceBranchId: branch.branchId,
            targetBranchId: other.branch.branchId,
            lines: shelf.map((goods) => ({ item: goods, quantity: 1 + random(9) })),
          }),
        () => own.receiveTransfer(id, count),
        () => own.receiveTransfer(id),
        () => own.correctReceivedQuantities(id, count),
        () => own.editInTransit(id, { quantities: count }),
        () => own.cancelInTransit(id),
        () => own.confirmReceiverCorrection(id),
      ];
      // Of ten draws, 0 takes the device offline, 1 and 2 reconnect it, 3 loses answers, and 4 to
      // 9 change something. An offline device keeps working that way until 1 or 2 falls on it.
      const fortune = random(10);
      if (fortune === 0) device.setOnline(false);
      else if (fortune < 3) {
        device.setOnline(false);
        device.setOnline(true);
      } else if (fortune === 3)
        network.loseAnswersFrom(random(2) ? 'korvel_record_stock' : 'korvel_write_records');
      else {
        // Other tests look at why a step is refused.
        await changes[random(changes.length)]?.().catch((error) => {
          // A refusal meant for the user is a fair outcome here; any other error fails the test.
          if (error.name !== 'UserActionError') throw error;
        });
      }
      await new Promise((resolve) => setTimeout(resolve, random(80)));
    }
    for (const device of devices) {
      // Ends what waits for an answer that was lost.
      device.setOnline(false);
      device.setOnline(true);
    }
    const seen = async (device: typeof makati) => {
      const all = await listOf(device);
      const isOwn = ({ branchId }: { branchId: string }) => branchId === device.branch.branchId;
      const moved = all.flatMap(device.own.stockOfTransfer).filter(isOwn);
      // What the stock should be, worked out from the transfers alone: the opening 100 for Makati
      // or 0 for Cebu, plus whatever each transfer moved at this branch.
      const stock = moved.reduce((sum, { quantity }) => sum + quantity, isOwn(makati.branch) ? 100 : 0);
      const [counted, , sum] = await countedIn(device);
      // Four answers to one question: the transfers, the till, the cloud's level and the cloud's
      // movements. The statuses show whether the devices also agree on how each transfer ended.
      return {
        stocks: [stock, await stockAt(device), counted, sum],
        ids: all.map((t) => `${t.id} ${device.own.statusOf(t)}`),
      };
    };
    // Kept outside the loop so that a timeout can report the last state seen, which tells which
    // device or count differs.
    let last: unknown;
    await until(async () => {
      const now = await Promise.all(devices.map(seen));
      last = now;
      // Each device must agree with itself on the stock, and all four must list the same
      // transfers, in the same order and with the same statuses.
      return (
        now.every(({ stocks }) => new Set(stocks).size === 1) &&
        new Set(now.map(({ ids }) => JSON.stringify(ids))).size === 1
      );
    }).catch((error) => {
      throw new Error(`${error.message} ${JSON.stringify(last)}`);
    });
  },
  180_000,
);

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { ModifierGroup } from '@/apps/korvel/offline/editions/editionRecords';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { NetworkLine } from '@/apps/korvel/testing/networkLine';
import { type Device, openDevice } from '@/apps/korvel/testing/openDevice';
import { until } from '@/apps/korvel/testing/openTestBusiness';
import { openShop } from '@/cloud/testing/openShop';
import { closeSockets, TestCloud } from '@/cloud/testing/testCloud';

type Editions = typeof import('@/apps/korvel/offline/editions/editionRecords');
/**
 * Required inside a function so that the module loads when the device asks for it through loadOwn;
 * the import at the top brings in types only.
 */
const loadKitchen = (): Editions => require('@/apps/korvel/offline/editions/editionRecords');
/** A record of one branch, which is merged field by field. */
interface Table extends ModifierGroup {
  orderNumber?: string;
  lines?: Array<{ id: string; status: string }>;
}
type Till = Device<ReturnType<typeof loadKitchen>> & { line: NetworkLine };

let cloud: TestCloud;
let session: KorvelSession;
/**
 * The tills the current test has opened. openTill adds to it, and afterEach closes and empties it.
 */
let tills: Till[] = [];
const account = { email: 'ana@kape.example', password: 'one of many beans' };

/** A device of the owner, in step with the cloud; or one that was ended, started again. */
async function openTill(before?: Till): Promise<Till> {
  // Each till has a network line of its own, so a test can cut one device or lose its answers
  // while the others stay connected.
  const line = await NetworkLine.to(Number(new URL(cloud.url).port));
  const device = openDevice(line, cloud.anonKey, before?.stored(), {
    disk: before?.disk,
    loadOwn: loadKitchen,
  });
  const till = { ...device, line };
  // Listed before sign-in and the first sync, so that afterEach also closes a till whose start
  // fails halfway.
  tills.push(till);
  // A till that is started again gets no new sign-in: it has to go on with the stored state and
  // the disk it was handed above.
  if (!before) await device.cloud.auth.signInWithPassword(account);
  device.startSync(session, 'cafe');
  // Tests begin only after a first successful sync, so a later wait measures the change itself and
  // not the start of the device.
  await until(async () => device.syncState().lastSuccessAt !== undefined);
  return till;
}

async function takeOrder({ own }: Till, orderNumber: string): Promise<string> {
  const { businessId, branchId } = session;
  const id = randomUUID();
  // An order is kept as a modifier group. The group fields below only fill what that type demands,
  // and the order's own fields are spread over them.
  const order = { id, businessId, branchId, orderNumber, status: 'sent' as const, lines: [] };
  const group = { name: '', selection: 'single' as const, options: [] };
  await own.modifierGroups.save([{ ...group, ...order, updatedAt: '' }]);
  return id;
}
const lineOf = (id: string, status: string) => ({ id, status });
const orderOf = ({ own }: Till, id: string): Promise<Table | undefined> =>
  own.modifierGroups.get(session, id);
/** Changes a record as a screen does: on top of what the device knows. */
async function change(till: Till, id: string, fields: Partial<Table>) {
  // The whole record is saved again, including fields this device did not touch, so its copy of
  // those may be out of date. A field given as undefined overrides the known value, which is how a
  // test takes it out.
  const order = await orderOf(till, id);
  if (!order) throw new Error('The device does not know the order.');
  await till.own.modifierGroups.save([{ ...order, ...fields }]);
}
/**
 * Sorted, so that comparisons do not depend on the order in which records arrived. A record
 * without a number counts as an empty name instead of being dropped.
 */
const ordersOf = async ({ own }: Till) =>
  (await own.modifierGroups.find(session)).map((order) => (order as Table).orderNumber ?? '').sort();
const isInStep = async (till: Till) => {
  // In SQL count(base) skips nulls, so a record counts as unsent for as long as its base is
  // filled. If no row comes back, the till does not count as in step.
  const [found] = await till.own.modifierGroups.select<{ unsent: number }>('count(base) AS unsent', session);
  return found?.unsent === 0;
};
async function addToMenu({ own }: Till, name: string): Promise<string> {
  const id = randomUUID();
  await own.menuItems.save([
    { id, businessId: session.businessId, productId: randomUUID(), name, updatedAt: '' },
  ]);
  return id;
}
const isOnMenu = async ({ own }: Till, id: string) => (await own.menuItems.get(session, id)) !== undefined;

/**
 * Resets the branch straight in the cloud, so the devices can learn of it only by syncing. The
 * first reset stores epoch 1 and each later one adds 1. Menu items are left alone, which the reset
 * test relies on.
 */
async function resetBranch() {
  const { businessId, branchId } = session;
  await cloud.sql(`insert into korvel.branch_reset_epochs as known values ('${businessId}', '${branchId}', 1)
    on conflict (business_id, branch_id) do update set reset_epoch = known.reset_epoch + 1`);
  await cloud.sql(`delete from korvel_modifier_groups where branch_id = '${branchId}'`);
}

beforeAll(async () => {
  cloud = await TestCloud.start();
  const shop = await openShop(cloud, 'Kape ni Ana');
  // Gives the shop's user a known email and password, with which each till then signs in as the
  // same owner.
  const { error } = await shop.device.auth.updateUser(account);
  if (error) throw error;
  session = { userId: shop.user, businessId: shop.business, branchId: shop.branch, role: 'owner' };
});

afterEach(async () => {
  // The cloud serves all the tests in turn, so faults set by one must not reach the next.
  await cloud.calm();
  await closeSockets(tills.map((till) => till.cloud));
  for (const till of tills) {
    till.stopSync();
    await till.cloud.auth.stopAutoRefresh();
    await till.line.close();
  }
  tills = [];
});

// The cloud is still undefined if its start failed in beforeAll; the optional call keeps that
// first error the only one.
afterAll(() => cloud?.stop());

test('what one device changes the other shows within a second', async () => {
  const [till, kitchen] = [await openTill(), await openTill()];
  const { businessId } = session;
  const rate = async () => (await kitchen.settings.getBusinessProfile(businessId)).serviceChargeRate;
  /** Each change is made on one device, and answers how the other shows it. */
  const changes = {
    async order() {
      const latte = await takeOrder(till, 'latte');
      return async () => (await orderOf(kitchen, latte)) !== undefined;
    },
    async dish() {
      const item = await addToMenu(kitchen, 'latte');
      return () => isOnMenu(till, item);
    },
    // The rate differs each turn, 7, then 8, then 9. With a fixed rate a second turn would find
    // the kitchen already showing it and measure nothing.
    async setting(turn: number) {
      await till.settings.saveBusinessProfile({ businessId, serviceChargeRate: 7 + turn });
      return async () => (await rate()) === 7 + turn;
    },
  };
  for (const [name, make] of Object.entries(changes)) {
    let soonest = Number.POSITIVE_INFINITY;
    // A machine that is busy for a moment is late once or twice, not every time.
    for (let turn = 0; turn < 10 && soonest >= 1000; turn += 1) {
      // Keeps the best time, and the loop ends with the first one below 1000. With 1400 and then
      // 300 it stops after two turns with 300; only ten slow turns in a row fail.
      soonest = Math.min(soonest, await until(await make(turn)));
    }
    // The name stands on both sides so that a failure tells which change was late, and the real
    // time shows in place of the text.
    expect([name, soonest < 1000 ? 'within a second' : soonest]).toEqual([name, 'within a second']);
  }
});

test('an hour of work without a network on both devices meets afterwards: nothing twice, nothing lost', async () => {
  const [till, kitchen] = [await openTill(), await openTill()];
  const table = await takeOrder(till, 'table 5');
  await change(till, table, { lines: [lineOf('tea', 'sent')] });
  // Both devices must hold the tea line before they part, so that the changes below start from the
  // same copy.
  await until(async () => ((await orderOf(kitchen, table))?.lines?.length ?? 0) > 0);
  for (const device of [till, kitchen]) device.setOnline(false);
  for (let number = 1; number <= 30; number += 1) {
    await takeOrder(till, `till ${number}`);
    await takeOrder(kitchen, `kitchen ${number}`);
  }
  // Both change the same list. The till saves later and its copy still says the tea is sent, so
  // letting the newest whole record win would undo the kitchen's served.
  await change(kitchen, table, { lines: [lineOf('tea', 'served')] });
  await change(till, table, {
    lines: [lineOf('tea', 'sent'), lineOf('cake', 'sent')],
    guestCount: 2,
  });

  // The kitchen is fully uploaded before the till connects, so the till's changes meet a cloud
  // copy that has moved on since the two parted.
  for (const device of [kitchen, till]) {
    device.setOnline(true);
    await until(() => isInStep(device));
  }
  for (const device of [kitchen, till]) {
    // 61 is table 5 plus 30 orders from each device. The exact count fails on a duplicate as well
    // as on a loss.
    await until(async () => (await ordersOf(device)).filter((name) => / \d/.test(name)).length === 61);
    await until(async () => (await orderOf(device, table))?.lines?.length === 2);
    expect(await orderOf(device, table)).toMatchObject({
      guestCount: 2,
      lines: [lineOf('tea', 'served'), lineOf('cake', 'sent')],
    });
  }
});

test('what one device takes out of an order is gone on the other, also when that one has changed the order meanwhile', async () => {
  const [till, kitchen] = [await openTill(), await openTill()];
  const table = await takeOrder(till, 'table 7');
  await change(till, table, { guestCount: 2, amountPaid: 100 });
  await until(async () => (await orderOf(kitchen, table))?.amountPaid === 100);
  await change(till, table, { guestCount: undefined });
  // Tests for the key itself, since the field has to be gone and not merely hold another value.
  await until(async () => !('guestCount' in ((await orderOf(kitchen, table)) ?? {})));

  kitchen.setOnline(false);
  // The kitchen is offline and still knows the payment of 100, so this save carries it along. That
  // untouched copy must not bring back what the till removes next.
  await change(kitchen, table, { status: 'served' });
  await change(till, table, { amountPaid: undefined });
  await until(() => isInStep(till));
  kitchen.setOnline(true);
  for (const device of [till, kitchen]) {
    await until(async () => (await orderOf(device, table))?.status === 'served');
    await until(async () => !('amountPaid' in ((await orderOf(device, table)) ?? {})));
  }
});

test('an upload that was refused for a moment leaves no old copy behind, and takes nobody’s payment back', async () => {
  const [till, kitchen] = [await openTill(), await openTill()];
  const table = await takeOrder(till, 'table 6');
  await until(async () => (await orderOf(kitchen, table)) !== undefined);
  // Only one write is refused, whichever till sends it first, and the upload has to be tried again
  // by itself.
  await cloud.set({ faults: [{ on: 'korvel_write_records', status: 503, times: 1 }] });
  await change(till, table, { status: 'preparing' });
  // The guest pays at the other till.
  await change(kitchen, table, { amountPaid: 500 });
  // Each till changed one field on a copy that lacked the other's change, so both fields must end
  // up on both devices.
  for (const device of [till, kitchen]) {
    await until(async () => (await orderOf(device, table))?.amountPaid === 500);
    await until(async () => (await orderOf(device, table))?.status === 'preparing');
  }
  // This save builds on the till's own copy. Had the retry left an old one there, the payment of
  // 500 would be lost here.
  await change(till, table, { status: 'served' });
  await until(async () => (await orderOf(kitchen, table))?.status === 'served');
  expect((await orderOf(kitchen, table))?.amountPaid).toBe(500);
});

test('a device that dies in the middle of an upload uploads nothing twice when it is back', async () => {
  const [till, kitchen] = [await openTill(), await openTill()];
  // The write reaches the cloud but its answer does not come back. So the kitchen gets the order
  // while the till still holds it as unsent, as checked below.
  till.line.loseAnswersFrom('POST /rest/v1/rpc/korvel_write_records');
  const mocha = await takeOrder(till, 'mocha');
  await until(async () => (await orderOf(kitchen, mocha)) !== undefined);
  expect(await isInStep(till)).toBe(false);
  till.stopSync();
  till.line.cut();
  // The kitchen goes on meanwhile, and the old change must not come a second time.
  await change(kitchen, mocha, { status: 'served' });
  await until(() => isInStep(kitchen));

  // Starts from the same disk, with the upload still marked as unsent. Sending it again must
  // neither add a second mocha nor turn served back into sent.
  const again = await openTill(till);
  await until(() => isInStep(again));
  await until(async () => (await orderOf(again, mocha))?.status === 'served');
  expect((await ordersOf(kitchen)).filter((name) => name === 'mocha')).toHaveLength(1);
  expect((await orderOf(kitchen, mocha))?.status).toBe('served');
});

test('nothing of before a reset comes back, from a device that was away or from one whose upload was under way', async () => {
  // The three stand for an upload under way, a device that stays connected, and one that is away
  // with an unsent order during the reset.
  const [till, kitchen, away] = [await openTill(), await openTill(), await openTill()];
  const item = await addToMenu(till, 'mocha');
  const before = await takeOrder(till, 'before the reset');
  await until(async () => (await orderOf(away, before)) !== undefined);
  away.setOnline(false);
  await takeOrder(away, 'unsent');
  await cloud.set({ faults: [{ on: 'korvel_write_records', outcome: 'hang up' }] });
  await takeOrder(till, 'under way');
  await resetBranch();
  await cloud.calm();
  away.setOnline(true);
  for (const device of [till, kitchen, away]) {
    // An empty list alone would not do: the device must also have nothing unsent, or an old order
    // could still go up later.
    await until(async () => (await ordersOf(device)).length === 0 && (await isInStep(device)));
  }
  await takeOrder(away, 'after the reset');
  // Syncing must still work after the reset, for new orders and for the dish that was added before
  // it.
  for (const device of [till, kitchen, away]) {
    await until(async () => (await ordersOf(device)).join() === 'after the reset');
    await until(() => isOnMenu(device, item));
  }
  // The cloud is asked directly, because an old order could lie there without any device showing
  // it.
  const inCloud = "select record ->> 'orderNumber' as name from korvel_modifier_groups";
  expect(await cloud.sql(inCloud)).toEqual([{ name: 'after the reset' }]);
});

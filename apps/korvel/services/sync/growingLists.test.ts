/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { StoredPurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import {
  openTestBusiness,
  type TestBusiness,
  type TestTill,
  until,
} from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

/**
 * Requires the modules when it is called, so that they are not loaded along with the test file;
 * Own takes its type from what comes back.
 */
const load = () => {
  const { purchaseOrders }: typeof import('@/apps/korvel/offline/purchasing/purchaseOrderRecords') =
    require('@/apps/korvel/offline/purchasing/purchaseOrderRecords');
  const {
    pauseUploads,
  }: typeof import('@/apps/korvel/services/cloud/uploadSignal') = require('@/apps/korvel/services/cloud/uploadSignal');
  return { purchaseOrders, pauseUploads };
};
type Own = ReturnType<typeof load>;
type Till = TestTill<Own>;

/**
 * Both tests share one business, so each makes its order under a random id and looks at that one
 * only.
 */
let business: TestBusiness<Own>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
afterAll(() => business.end());

/**
 * What every entry of a growing list carries. The device ids in these tests are mere labels, not
 * those of the tills.
 */
const item = (seq: number, deviceId: string) => ({
  id: randomUUID(),
  seq,
  at: new Date().toISOString(),
  deviceId,
});
const line = (seq: number, deviceId: string, productName: string) => ({
  ...item(seq, deviceId),
  productId: randomUUID(),
  productName,
  catalogSource: 'inventory' as const,
  orderedQty: 10,
  unitCost: 45,
  unit: 'sack',
});

const read = ({ own }: Till, id: string) => own.purchaseOrders.get(business.session, id);

/**
 * Reads the order, lets the caller extend its lists and saves the whole record. A till that does
 * not know the order yet saves nothing and raises no error, so wait until it has arrived. Await
 * one call before the next on the same till, or the second would build on a record that lacks the
 * first addition.
 */
async function add(
  till: Till,
  id: string,
  more: (known: StoredPurchaseOrder) => Partial<StoredPurchaseOrder>,
) {
  const known = await read(till, id);
  if (known) await till.own.purchaseOrders.save([{ ...known, ...more(known) }]);
}

/** The parts of an order that both sides can tell, in its order. */
const told = (order: StoredPurchaseOrder | undefined) =>
  order && [
    order.lines.map(({ productName }) => productName),
    order.arrivals.map(({ from, to }) => [from, to]),
    order.changes.map(({ set }) => set),
  ];

test('what two devices added to one order while they were apart is all there, and nobody takes any of it away', async () => {
  const [office, yard] = [await business.openTill(), await business.openTill()];
  const { businessId, branchId } = business.session;
  // Kept apart because the yard's arrival names its id and the forged order reuses it further
  // down.
  const first = line(1, 'office', 'Rice');
  const order: StoredPurchaseOrder = {
    id: randomUUID(),
    businessId,
    branchId,
    updatedAt: '',
    createdAt: '2026-12-24T01:00:00.000Z',
    poNumber: 'PO-1',
    resetEpoch: 0,
    lines: [first],
    reservations: [],
    arrivals: [],
    handovers: [],
    changes: [],
  };
  await office.own.purchaseOrders.save([order]);
  // Both tills have to start from the same order, which the yard can only get by way of the cloud.
  await until(async () => (await read(yard, order.id)) !== undefined);

  office.setOnline(false);
  yard.setOnline(false);
  await add(office, order.id, ({ lines, changes }) => ({
    lines: [...lines, line(2, 'office', 'Sugar')],
    changes: [...changes, { ...item(3, 'office'), set: { notes: 'Before noon' } }],
  }));
  // The yard saves twice while offline, so its second addition has to keep the first. Neither till
  // has seen the other's entries at this point.
  await add(yard, order.id, ({ arrivals }) => ({
    arrivals: [...arrivals, { ...item(2, 'yard'), lineId: first.id, from: 0, to: 6 }],
  }));
  await add(yard, order.id, ({ changes }) => ({
    changes: [...changes, { ...item(4, 'yard'), set: { stage: 'sent' as const } }],
  }));
  office.setOnline(true);
  const inCloud = () =>
    office.cloud.from('korvel_purchase_orders').select('record').eq('id', order.id).single();
  // Once the office's second line is up, the yard comes back to a record that has changed without
  // it.
  await until(async () => (await inCloud()).data?.record.lines.length === 2);
  // The yard hears of the other's additions while its own still wait.
  yard.own.pauseUploads(true);
  // Goes online only after the pause, so the yard cannot upload before it has read the office's
  // version.
  yard.setOnline(true);
  await until(async () => (await read(yard, order.id))?.lines.length === 2);
  // The cloud holds two lines, one change and no arrival; the yard holds one line, one arrival and
  // one change. The union is two lines, one arrival and two changes, with the notes (seq 3) before
  // the stage (seq 4).
  expect(told(await read(yard, order.id))).toEqual([
    ['Rice', 'Sugar'],
    [[0, 6]],
    [{ notes: 'Before noon' }, { stage: 'sent' }],
  ]);
  yard.own.pauseUploads(false);

  const isWhole = async (till: Till) => {
    const [lines = [], arrivals = [], changes = []] = told(await read(till, order.id)) ?? [];
    return lines.length === 2 && arrivals.length === 1 && changes.length === 2;
  };
  await until(async () => (await isWhole(office)) && (await isWhole(yard)));
  // The counts agree by now; this compares the order of the entries as well.
  expect(told(await read(office, order.id))).toEqual(told(await read(yard, order.id)));

  // Somebody calls the cloud past the app, with an order that lacks a line and says another quantity.
  const forged = { ...(await read(yard, order.id)), poNumber: 'PO-2', lines: [{ ...first, orderedQty: 1 }] };
  // throwOnError makes the test fail if the update is refused: the cloud is expected to accept the
  // call and still keep its own number, quantity and second line.
  await yard.cloud
    .from('korvel_purchase_orders')
    .update({ record: forged })
    .eq('id', order.id)
    .throwOnError();
  const { data } = await inCloud();
  expect(data?.record).toMatchObject({
    poNumber: 'PO-1',
    lines: [
      { productName: 'Rice', orderedQty: 10, sentBy: { id: business.session.userId } },
      { productName: 'Sugar' },
    ],
  });
});

test('the cloud asks for the right to each item', async () => {
  const { cloud, shop, session } = business;
  const buyer = await hire(cloud, shop, 'cashier');
  const scope = { business_id: session.businessId, branch_id: session.branchId };
  // The hired cashier gets the right to create purchase orders in this branch, which the insert
  // below needs and which the refused cases go beyond.
  await shop.device
    .from('korvel_role_permission_overrides')
    .insert({ ...scope, role_id: 'cashier', permissions: ['purchase_orders.create'] })
    .throwOnError();
  const id = randomUUID();
  const record = { createdAt: '2026-12-24T01:00:00.000Z', lines: [line(1, 'buyer', 'Rice')], changes: [] };
  const orders = () => buyer.device.from('korvel_purchase_orders');
  expect((await orders().insert({ ...scope, id, record, updated_at: '2026-12-24' })).error).toBeNull();
  // Every call sends the full record with the additions laid over it, so the first line is there
  // each time and only the additions differ.
  const write = (more: object) =>
    buyer.device.rpc('korvel_write_records', {
      p_business_id: scope.business_id,
      p_table: 'korvel_purchase_orders',
      p_records: [{ id, changes: { record: { ...record, ...more } } }],
    });
  const changed = (set: object) => ({ changes: [{ ...item(2, 'buyer'), set }] });
  // 42501 is the Postgres code for insufficient privilege. The notes pass alone, but together with
  // a stage the same kind of change is refused, so one forbidden field is enough.
  for (const [more, code] of [
    [changed({ notes: 'Before noon' }), undefined],
    [changed({ notes: 'Sent', stage: 'sent' }), '42501'],
    [{ arrivals: [{ ...item(3, 'buyer'), lineId: 'a', from: 0, to: 1 }] }, '42501'],
  ] as const) {
    // The input stands on both sides so that a failure shows which case it was.
    expect([more, (await write(more)).error?.code]).toEqual([more, code]);
  }
});

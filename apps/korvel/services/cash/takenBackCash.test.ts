/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { WRONG_PAYMENT } from '@/apps/korvel/offline/sales/chargedAgain';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, sessionOf, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./cashDrawerService') as typeof import('./cashDrawerService')),
  ...(require('@/apps/korvel/services/remittance/submitRemittance') as typeof import('@/apps/korvel/services/remittance/submitRemittance')),
  ...(require('./tillOfDevice') as typeof import('./tillOfDevice')),
  ...(require('@/apps/korvel/offline/devices/posUnit') as typeof import('@/apps/korvel/offline/devices/posUnit')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/sales/salesHistory') as typeof import('@/apps/korvel/services/sales/salesHistory')),
  ...(require('@/apps/korvel/services/sales/takeBack') as typeof import('@/apps/korvel/services/sales/takeBack')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/cloud/syncRegistry') as typeof import('@/apps/korvel/services/cloud/syncRegistry')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Till = TestTill<ReturnType<typeof load>>;

const NAMES = ['counter', 'office', 'stall'] as const;
type Name = (typeof NAMES)[number];

/** The counter sells four pieces each time. What comes back at which till: all of it, or so many, or nothing, as it was no cash, or is charged again in cash. */
const CASES: ReadonlyArray<
  Partial<Record<Name, 'void' | 'no cash' | 'cash' | number>> & { sold?: 'yesterday'; inCash?: number }
> = [
  { office: 'void' },
  { office: 'no cash' },
  { office: 'cash' },
  { office: 'cash', inCash: 0 },
  { stall: 2 },
  { counter: 'void', office: 'void' },
  { office: 'void', stall: 'void' },
  { counter: 'void', office: 'void', stall: 'void' },
  { counter: 'void', office: 2 },
  { counter: 1, office: 'void' },
  { counter: 1, office: 2 },
  { counter: 'void', office: 'void', inCash: 3 },
  { counter: 'void', sold: 'yesterday' },
  { office: 'void', sold: 'yesterday' },
  { counter: 'void', office: 'void', sold: 'yesterday' },
  { counter: 'no cash', sold: 'yesterday' },
  { office: 'no cash', sold: 'yesterday' },
  { office: 'cash', sold: 'yesterday' },
];

test('whichever tills take a sale back while they are apart, each drawer has to hold what lies in it', async () => {
  const business = await openTestBusiness({ load });
  const { session, shop, cloud } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const soap = randomUUID();
  const lies = { counter: 0, office: 0, stall: 0 };
  const tills = {} as Record<Name, Till & { worker: ReturnType<typeof sessionOf>; unit: string }>;
  for (const name of NAMES) {
    const hired = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
    const till = await business.openTill(undefined, hired);
    const worker = sessionOf(hired);
    await till.own.enterWorkplace(worker);
    tills[name] = { ...till, worker, unit: await till.own.unitOfDevice(branch.branchId) };
  }

  const sell = async (name: Name, price: number, inCash = 4, insteadOf?: string) => {
    const { own, worker } = tills[name];
    const total = price * 4;
    const key = randomUUID();
    const payments = [
      { method: 'cash' as const, amount: price * inCash },
      { method: 'gcash' as const, amount: total - price * inCash, referenceNumber: '12' },
    ];
    const { transaction } = await own.settleLocal({
      ...branch,
      sessionContext: worker,
      items: [{ name: 'Soap', price, qty: 4, catalogItemId: soap, productId: soap }],
      payments: payments.filter(({ amount }) => amount > 0),
      subtotal: total,
      discountTotal: 0,
      taxTotal: 0,
      total,
      idempotencyKey: key,
      insteadOf,
      tenderContext: { settlementKey: key, online: true, receiptPrefix: 'OR' },
    });
    lies[insteadOf ? 'counter' : name] += price * inCash;
    return transaction;
  };
  const handOver = async (name: Name) => {
    const { own, unit: posUnitId } = tills[name];
    const { expectedCash } = await own.readDrawer({ ...branch, posUnitId });
    await own.submitRemittance({
      ...branch,
      posUnitId,
      expectedCash,
      actualRemittance: expectedCash,
      idempotencyKey: randomUUID(),
      recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
      varianceItems: [],
    });
    lies[name] = 0;
  };
  const drawersSeenBy = async ({ own }: Till) => {
    const amounts = NAMES.map(async (name) => {
      const { expectedCash } = await own.readDrawer({ ...branch, posUnitId: tills[name].unit });
      return [name, expectedCash];
    });
    return Object.fromEntries(await Promise.all(amounts));
  };
  const allSee = async () => {
    for (const name of NAMES) {
      const isSeen = async () => JSON.stringify(await drawersSeenBy(tills[name])) === JSON.stringify(lies);
      await until(isSeen).catch(() => undefined);
      expect({ by: name, ...(await drawersSeenBy(tills[name])) }).toEqual({ by: name, ...lies });
    }
  };

  const hasSent = async ({ own }: Till) => {
    const waiting = own.operationalOutboxes().map((outbox) => outbox.health(session));
    return (await Promise.all(waiting)).every(({ pendingCount }) => pendingCount === 0);
  };

  for (const order of [NAMES, [...NAMES].reverse()]) {
    // Enough to pay out of. Each sale has a price that tells whose a difference is.
    for (const name of NAMES) await sell(name, 100_000);
    const sales = new Map<(typeof CASES)[number], Awaited<ReturnType<typeof sell>>>();
    const sellFor = async (day?: 'yesterday') => {
      for (const [index, each] of CASES.entries()) {
        if (each.sold === day) sales.set(each, await sell('counter', 2 ** index, each.inCash));
      }
    };
    await sellFor('yesterday');
    for (const name of NAMES) await handOver(name);
    // The stall has sold nothing yet since then.
    await sell('office', 100_000);
    await sellFor();
    await allSee();

    for (const name of NAMES) tills[name].setOnline(false);
    for (const name of NAMES) {
      const { own } = tills[name];
      for (const [{ [name]: back, sold }, sale] of sales) {
        if (!back) continue;
        const quantities = { [sale.items[0]?.id ?? '']: Number(back) };
        const isCharged = back === 'no cash' || back === 'cash';
        const reason = back === 'cash' ? 'Forgotten discount' : isCharged ? WRONG_PAYMENT : 'Wrong';
        const paid =
          typeof back === 'string'
            ? (await own.voidSale(sale, reason, approvedBy('Nena'))).payments
            : (await own.returnGoods(sale, { quantities, reason: 'Wet', restock: false }, approvedBy('Nena')))
                .refund.tenderAllocations;
        if (isCharged) await sell(name, sale.total / 4, back === 'cash' ? 4 : 0, sale.id);
        // What was no cash was missing in the hand-over of yesterday, and lies in no drawer.
        if (back === 'no cash' && sold) continue;
        lies[isCharged ? 'counter' : name] -= paid.find(({ method }) => method === 'cash')?.amount ?? 0;
      }
    }
    for (const name of order) {
      tills[name].setOnline(true);
      await until(() => hasSent(tills[name]));
    }
    await allSee();
    // No drawer is short for what was paid twice, so that the sale itself has to say it.
    for (const [{ counter, office, stall, inCash = 4 }, { id, total }] of sales) {
      const taken = [counter, office, stall].filter(Boolean);
      if (taken.some((back) => back !== 'void')) continue;
      const found = await tills.stall.own.findHistoryEntry(branch, id);
      expect(found?.tooMuchPaidBack).toBe(((taken.length - 1) * total * inCash) / 4);
    }
  }
  await business.end();
}, 240_000);

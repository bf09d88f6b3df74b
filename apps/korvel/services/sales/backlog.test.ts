/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { toSale } from '@/apps/korvel/offline/sales/salesCloud';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import type { SettlementRequest } from './settlement';

/** SALES=10000 npx jest backlog says how long a month without a network takes to go up. */
const SALES = Number(process.env.SALES ?? 250);

const load = () => ({
  ...(require('@/apps/korvel/offline/store/waitingRows') as typeof import('@/apps/korvel/offline/store/waitingRows')),
  ...(require('./saleLists') as typeof import('./saleLists')),
  ...(require('./settlement') as typeof import('./settlement')),
});

test('sales of a long time without a network stand in the cloud once each, and hold up no new one', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, session, openTill } = business;
  const { businessId, branchId } = session;
  const till = await openTill();
  const { pageSales, settleLocal } = till.own;

  async function sell(index: number) {
    const items = [1, 2, 3].map((line) => {
      const productId = `product-${(index * 7 + line) % 40}`;
      return { catalogItemId: productId, productId, name: 'Corned beef', price: 25, qty: line };
    });
    const request: SettlementRequest = {
      businessId,
      branchId,
      sessionContext: session,
      branchName: 'Main',
      items,
      payments: [{ method: 'cash', amount: 150 }],
      subtotal: 150,
      discountTotal: 0,
      taxTotal: 0,
      total: 150,
      idempotencyKey: `settle:${index}`,
      tenderContext: { settlementKey: `settle:${index}`, online: false, receiptPrefix: 'OR' },
    };
    const start = performance.now();
    await settleLocal(request);
    return performance.now() - start;
  }
  const median = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
  const arrived = async () => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    const count = cloud.sql<{ count: number }>('select count(*)::int as count from korvel_transactions');
    // The test's own line to the cloud may have been closed meanwhile.
    return (await count.catch(() => []))[0]?.count ?? 0;
  };

  till.setOnline(false);
  const offline: number[] = [];
  for (let index = 0; index < SALES; index += 1) offline.push(await sell(index));

  const start = performance.now();
  till.setOnline(true);
  await until(async () => (await arrived()) > SALES / 4, 600_000);
  till.setOnline(false);
  till.setOnline(true);
  const meanwhile: number[] = [];
  await until(async () => {
    if (meanwhile.length < 20) meanwhile.push(await sell(SALES + meanwhile.length));
    return (await arrived()) === SALES + 20;
  }, 600_000);
  const salesTook = performance.now() - start;
  await until(async () => (await till.own.waitingHealth('sales')).pendingCount === 0, 600_000);
  // The cloud's copy is what went up: it changes nothing here, and no screen reloads.
  const { data: row } = await till.cloud.from('korvel_transactions').select().limit(1).single();
  const sold = await pageSales({ businessId, branchId }, {}, { limit: SALES + 20 });
  const { syncStatus: _, ...stored } = sold.records.find(({ id }) => id === row.local_id) ?? {};
  expect(toSale(row)).toMatchObject(stored);

  const [sums] = await cloud.sql<{ total: string; intents: number; receipts: number }>(
    `select sum(total) as total, count(distinct receipt_number)::int as receipts,
       (select count(*)::int from korvel_payment_intents) as intents from korvel_transactions`,
  );
  process.stderr.write(
    `${SALES} sales in ${Math.round(salesTook)} ms, everything in ${Math.round(performance.now() - start)} ms; a sale takes ${median(offline).toFixed(1)} ms, meanwhile ${median(meanwhile).toFixed(1)} ms, at most ${Math.max(...meanwhile).toFixed(1)} ms\n`,
  );
  expect(sums).toMatchObject({ total: String((SALES + 20) * 150), receipts: SALES + 20 });
  await business.end();
}, 1_200_000);

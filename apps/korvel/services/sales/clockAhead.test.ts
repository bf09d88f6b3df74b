/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { atWrongTime } from '@/apps/korvel/testing/clock';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { seeded } from '@/apps/korvel/testing/schedule';
import { sales } from '@/apps/korvel/testing/subjects/sales';

const loadRefunds = () => ({
  ...(require('./takeBack') as typeof import('./takeBack')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
});

test('a till whose clock is a day ahead dates its sales and refunds as the cloud does, also when no answer arrives', async () => {
  let load = () => undefined as unknown as ReturnType<typeof loadRefunds>;
  const business = await openTestBusiness({ load: () => load() });
  const subject = sales(business.session);
  load = () => ({ ...subject.load(), ...loadRefunds() });
  const till = await business.openTill();
  const own = till.own as ReturnType<typeof subject.load> & ReturnType<typeof loadRefunds>;
  await subject.open?.(own);
  const lost = { on: 'korvel_sync_pos_batch', outcome: 'lose the answer' as const, times: 99 };
  await business.cloud.set({ faults: [lost] });
  await atWrongTime(24 * 60 * 60_000, async () => {
    await subject.act(own, seeded(1));
    const [sale] = await own.salesLedger.find(business.session);
    const quantities = { [sale?.items[0]?.id ?? '']: 1 };
    if (sale) await own.returnGoods(sale, { quantities, reason: 'Wet', restock: true }, approvedBy('Nena'));
  });
  const times = async () =>
    [
      ...(await own.salesLedger.find(business.session)),
      ...(await own.refundsLedger.find(business.session)),
    ].map(({ createdAt }) => createdAt);
  await until(async () => (await times()).every((time) => Date.parse(time) <= Date.now()));
  expect(await times()).toHaveLength(2);
  await business.end();
});

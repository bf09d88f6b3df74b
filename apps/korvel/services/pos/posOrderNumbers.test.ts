/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./posOrderNumbers') as typeof import('./posOrderNumbers')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Till = TestTill<ReturnType<typeof load>>;

const digits = (number: string) => Number(number.slice(4, 10));

test('no two tables of a branch are called out by one number, though no till hears of the other for a week', async () => {
  const business = await openTestBusiness({ load, vertical: 'cafe' });
  const { branchId } = business.session;
  const called = new Set<number>();
  let orders = 0;
  const callOut = async (till: Till, count: number) => {
    const numbers: number[] = [];
    for (let each = 0; each < count; each++) numbers.push(digits(await till.own.reserveFoodOrderNumber()));
    for (const number of numbers) called.add(number);
    orders += count;
    return numbers;
  };
  const open = async () => {
    const till = await business.openTill();
    await till.own.enterWorkplace(business.session);
    return till;
  };

  // The shop began with one till, and without an account.
  const first = await open();
  await callOut(first, 3);
  await first.own.fetchOrderNumbers(branchId);
  const others = [await open(), await open()];
  for (const till of others) await till.own.fetchOrderNumbers(branchId);
  const tills = [first, ...others];
  for (const till of tills) till.setOnline(false);
  for (const till of tills) expect(Math.max(...(await callOut(till, 150)))).toBeLessThan(1400);
  for (const till of tills) await callOut(till, 400);
  expect(called.size).toBe(orders);

  // Back in the network, numbers are short again.
  for (const till of tills) {
    till.setOnline(true);
    await until(async () => {
      await till.own.fetchOrderNumbers(branchId).catch(() => undefined);
      return Math.max(...(await callOut(till, 1))) < 9800;
    });
  }
  expect(called.size).toBe(orders);
  await business.end();
});

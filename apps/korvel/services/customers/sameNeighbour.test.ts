/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./customerService') as typeof import('./customerService')),
  ...(require('./creditService') as typeof import('./creditService')),
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('two phones that are apart write down the utang of one new neighbour, who owes it in one place', async () => {
  const business = await openTestBusiness({ load });
  const { session, openTill } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const phones = [await openTill(), await openTill()];
  for (const { own } of phones) await own.enterWorkplace(session);
  const owing = async ({ own }: (typeof phones)[number]) =>
    (await own.creditService.listAccounts(branch.businessId, branch.branchId))
      .map(({ customerName, balance }) => `${customerName} ${balance}`)
      .join();
  const charge = async ({ own }: (typeof phones)[number], customerName: string, amount: number) => {
    const { id: customerId } = await own.customerService.findOrCreateCustomer({ ...branch, customerName });
    const sale = { customerId, customerName, amount, description: 'Rice', sourceId: randomUUID() };
    await own.creditService.chargePosSale({ ...branch, ...sale });
    return customerId;
  };
  const [mother, daughter] = phones as [(typeof phones)[number], (typeof phones)[number]];

  for (const phone of phones) phone.setOnline(false);
  const id = await charge(mother, 'Luz Reyes', 28);
  await charge(daughter, 'luz reyes', 50);
  for (const phone of phones) phone.setOnline(true);
  for (const phone of phones) {
    await until(async () => /^luz reyes 78$/i.test(await owing(phone))).catch(() => undefined);
    expect((await owing(phone)).toLowerCase()).toBe('luz reyes 78');
  }

  // She pays and is deleted before any of it was told, and comes back under her name.
  const account = await mother.own.creditService.accountOf(branch, id);
  mother.setOnline(false);
  await mother.own.creditService.recordPayment(account?.id ?? '', 78);
  await mother.own.customerService.deleteCustomer(id);
  mother.setOnline(true);
  for (const phone of phones) {
    await until(async () => (await owing(phone)) === '').catch(() => undefined);
    expect(await owing(phone)).toBe('');
  }
  // Her phone has to have heard back of all that it deleted: it would take her for the one before.
  await until(async () => mother.syncState().pending === 0);
  const [last] = await business.cloud.sql<{ version: string }>(
    `select max(version) as version from korvel.changes where dataset = 'customers'`,
  );
  const heard = async () => (await mother.own.cursorsOf(branch)).map(({ versions }) => versions.customers);
  await until(async () => (await heard()).includes(Number(last?.version)));
  await charge(mother, 'Luz Reyes', 5);
  await until(async () => (await owing(daughter)) === 'Luz Reyes 5');
  await business.end();
});

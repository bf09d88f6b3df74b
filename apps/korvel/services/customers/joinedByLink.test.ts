/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { openTestBusiness, until, type Worker } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./customerLists') as typeof import('./customerLists')),
  ...(require('./customerService') as typeof import('./customerService')),
  ...(require('./loyaltyService') as typeof import('./loyaltyService')),
  ...(require('./registrationPortal') as typeof import('./registrationPortal')),
  ...(require('./rewardProgramService') as typeof import('./rewardProgramService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('whoever joined by the link of one branch is found in the next one, and not added twice', async () => {
  const { cloud, shop, session, openTill, end } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = randomUUID();
  await cloud.sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${branch}', '${businessId}', 'Second')`,
  );
  const cashier: Worker = { ...(await hire(cloud, { ...shop, branch }, 'cashier')), role: 'cashier' };
  const [first, second] = [await openTill(), await openTill(undefined, cashier)];
  await first.own.enterWorkplace(session);
  await second.own.enterWorkplace({ userId: cashier.user, businessId, branchId: branch, role: 'cashier' });

  const card = { kind: 'points' as const, name: 'Suki', enabled: true, publicRegistrationEnabled: true };
  const configuration = { spendAmount: 100, pointsEarned: 1 };
  const program = await first.own.rewardProgramService.saveProgram({
    businessId,
    branchId,
    ...card,
    configuration,
  });
  const { publicToken } = await first.own.ensurePortal({ businessId, branchId });
  await until(async () => (await cloud.sql('select from korvel_customer_registration_portals')).length > 0);
  await until(async () => (await cloud.sql('select from korvel_customer_reward_programs')).length > 0);
  await cloud
    .device()
    .rpc('korvel_public_register_customer_rewards', {
      p_public_token: publicToken,
      p_customer_name: 'Luz',
      p_phone: '0917 222 3333',
      p_program_ids: [program.id],
    })
    .throwOnError();

  const typed = { businessId, branchId: branch, customerName: 'Luz Reyes', phone: '+63 917 222 3333' };
  const known = { businessId, branchId: branch, query: '2223333' };
  await until(async () => (await second.own.listCustomers(known)).length === 1);
  const found = await second.own.customerService.findOrCreateCustomer(typed);
  expect(found.customerName).toBe('Luz');
  // Their staff look after the customer as well, and the first branch hears of it.
  await second.own.customerService.updateCustomer(found.id, { address: 'Calle 5' });
  const at = async () => (await first.own.customerService.getCustomer(found.id))?.address;
  await until(async () => (await at()) === 'Calle 5');
  expect(await first.own.countCustomers({ businessId })).toBe(1);

  // Their points are the same at each counter, wherever they got them.
  for (const [place, spendAmount] of [
    [branchId, 300],
    [branch, 200],
  ] as const) {
    await first.own.loyaltyService.earnPoints({
      businessId,
      branchId: place,
      customerId: found.id,
      spendAmount,
    });
  }
  const points = async (till: typeof first) =>
    (await till.own.loyaltyService.getBalance(businessId, found.id)).balance;
  for (const till of [first, second]) await until(async () => (await points(till)) === 5);

  // Deleted in one branch, they leave no card behind in the other.
  const cards = () => first.own.rewardProgramService.cardsOfCustomer({ businessId, branchId }, found.id);
  await until(async () => (await cards()).length === 1);
  await cloud.sql('delete from korvel_customers');
  await until(async () => (await cards()).length === 0);
  await end();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { DEFAULT_REMINDER_PREFERENCES } from '@/apps/korvel/offline/notifications/notificationStores';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { businessDateIn } from '@/platform/values/businessDate';

const load = () => ({
  ...(require('./fitnessEntitlements') as typeof import('./fitnessEntitlements')),
  ...(require('./gymReminders') as typeof import('./gymReminders')),
  ...(require('./gymDoor') as typeof import('./gymDoor')),
  ...(require('@/apps/korvel/offline/fitness/entitlementRecords') as typeof import('@/apps/korvel/offline/fitness/entitlementRecords')),
  ...(require('@/apps/korvel/services/customers/customerService') as typeof import('@/apps/korvel/services/customers/customerService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('two doors, one without a network, keep every check-in, spend one use a visit, and show what was let in unpaid', async () => {
  const business = await openTestBusiness({ load, vertical: 'fitness' });
  const { session, openTill } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const [a, b] = [await openTill(), await openTill()];
  for (const { own } of [a, b]) await own.enterWorkplace(session);
  const { id: customerId } = await a.own.customerService.createCustomer({ ...branch, customerName: 'Jun' });
  const sell = (planName: string, includedUses: number) =>
    a.own.createFitnessEntitlement({
      ...branch,
      customerId,
      customerName: 'Jun',
      kind: 'class_pack',
      planName,
      includedUses,
      startsAt: businessDateIn(-3),
    });
  const boxing = { ...branch, entitlementId: (await sell('Boxing', 10)).id };
  const yoga = { ...branch, entitlementId: (await sell('Yoga', 1)).id };
  const spin = { ...branch, entitlementId: (await sell('Spin', 1)).id };
  await until(async () => (await b.own.findGymMembers(branch, 'jun')).length === 3);

  // The other door sees whose card it is.
  await a.own.customerService.updateCustomer(customerId, {
    photoMetadata: { path: 'data:image/jpeg;base64,Jun' },
  });
  await until(async () => (await b.own.findGymMembers(branch, 'jun'))[0]?.photo?.endsWith('Jun') === true);

  b.setOnline(false);
  await a.own.checkIn(boxing);
  await b.own.checkIn(boxing);
  await a.own.updateFitnessEntitlement({ ...boxing, action: 'renew', uses: 5 });
  await b.own.updateFitnessEntitlement({ ...boxing, action: 'renew', uses: 3 });
  // The last use, at one door in the morning and at the other when they came back.
  await a.own.checkIn(yoga);
  await b.own.letIn(yoga);
  await b.own.letIn({ ...yoga, isAgain: true });
  // The last one of another, on two days.
  await a.own.checkIn(spin);
  const at = `${businessDateIn(-1)}T10:00:00Z`;
  const visit = {
    ...branch,
    id: randomUUID(),
    customerId,
    entitlementId: spin.entitlementId,
    at,
    updatedAt: at,
  };
  await b.own.gymVisits.save([{ ...visit, day: businessDateIn(-1), isCounted: true }]);
  b.setOnline(true);

  for (const { own } of [a, b]) {
    const seen = async () => {
      const found = await own.findGymMembers(branch, 'jun');
      return {
        visits: await own.gymVisits.count(branch),
        left: Object.fromEntries(
          found.map(({ planName, remainingUses }) => [planName, remainingUses]).sort(),
        ),
      };
    };
    const expected = { visits: 7, left: { Boxing: 17, Spin: -1, Yoga: 0 } };
    await until(async () => JSON.stringify(await seen()) === JSON.stringify(expected)).catch(() => undefined);
    expect(await seen()).toEqual(expected);
    expect(await own.gymReminders.list(branch, DEFAULT_REMINDER_PREFERENCES)).toMatchObject([
      { title: 'Jun came in more often than they had paid for' },
    ]);
  }

  // What the reminder is about stays in sight, also once they have the next pack.
  for (const planName of ['Spin', 'Yoga']) await sell(planName, 10);
  const packs = (await a.own.findGymMembers(branch, 'jun')).map(
    ({ planName, remainingUses }) => `${planName} ${remainingUses}`,
  );
  expect(packs.sort()).toEqual(['Boxing 17', 'Spin -1', 'Spin 10', 'Yoga 10']);

  await a.own.updateFitnessEntitlement({ ...boxing, action: 'take_back' });
  await until(async () => (await b.own.findGymMembers(branch, 'boxing'))[0]?.refusal === 'cancelled');
  await business.end();
});

import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import { programEnrollments } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { activeCardsOf } from '@/apps/korvel/services/pos/rewards/earnedRewards';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { setCardExpiry } from './correctCard';
import { customerService } from './customerService';
import { addMonths } from './loyaltyRules';
import { isMemberOf } from './membershipOf';
import { membershipReminders } from './membershipReminders';
import { rewardProgramService } from './rewardProgramService';

test('a membership is paid for once, whoever else approves it, and who was declined can have it after all', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const program = await rewardProgramService.saveProgram({
    ...branch,
    kind: 'membership',
    name: 'Suki',
    enabled: true,
    publicRegistrationEnabled: true,
    configuration: { validityMonths: 3, feeAmount: 500 },
  });
  const ask = async (customerId: string) => {
    const card = {
      id: `card of ${customerId}`,
      ...branch,
      customerId,
      programId: program.id,
      cardNumber: 'ZDR-1',
    };
    const joinedAt = new Date().toISOString();
    await programEnrollments.save([{ ...card, status: 'pending_payment', joinedAt, updatedAt: joinedAt }]);
    return card.id;
  };
  // Somebody hears of who may have paid already.
  const ana = await ask((await customerService.createCustomer({ ...branch, customerName: 'Ana' })).id);
  const reminders = async () =>
    (await membershipReminders.list(branch, {} as never)).map(({ subject }) => subject);
  expect(await reminders()).toEqual(['Ana']);
  await rewardProgramService.reviewMembership(ana, true);
  expect(await reminders()).toEqual([]);

  const inThreeMonths = addMonths(philippineBusinessDate(), 3);
  const luz = await ask('luz');
  await rewardProgramService.reviewMembership(luz, true);
  expect(await rewardProgramService.reviewMembership(luz, true)).toMatchObject({ expiresAt: inThreeMonths });

  const ben = await ask('ben');
  expect(await rewardProgramService.reviewMembership(ben, false)).toMatchObject({ status: 'declined' });
  await rewardProgramService.enrollCustomer({ customerId: 'ben', program });
  const held = await programEnrollments.find(branch, { where: 'customer = ?', params: ['ben'] });
  expect(held).toMatchObject([{ id: ben, status: 'active', expiresAt: inThreeMonths }]);
  // Each of the three memberships has paid into the drawer.
  const { expectedCash } = await cashDrawerService.readDrawer(branch);
  expect(expectedCash).toBe(1500);
  const told = await auditEvents.find(branch, { order: 'created_at, id' });
  expect(
    told.filter(({ amount }) => amount).map(({ summary, about, amount }) => [summary, about, amount]),
  ).toEqual([
    ['Membership approved', 'Ana · Suki', 500],
    ['Membership approved', 'Customer · Suki', 500],
    ['Customer card enabled', 'Customer · Suki', 500],
  ]);
});

test.each([
  [undefined, ['Ben', 'Luz', 'Ana']],
  ['name' as const, ['Ana', 'Ben', 'Luz']],
  ['status' as const, ['Ben', 'Luz', 'Ana']],
])('card holders by %s, page after page', async (sort, expected) => {
  const branch = { businessId: `shop by ${sort}`, branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const program = await rewardProgramService.saveProgram({
    ...branch,
    kind: 'membership',
    name: 'Suki',
    enabled: true,
    publicRegistrationEnabled: true,
    configuration: {},
  });
  const joined = [
    ['Ana', { status: 'pending_payment' }],
    // His time is over, whatever stands on his card.
    ['Luz', { status: 'active', expiresAt: '2026-01-01' }],
    ['Ben', { status: 'active', expiresAt: '2999-01-01' }],
  ] as const;
  for (const [index, [customerName, card]] of joined.entries()) {
    const { id } = await customerService.createCustomer({ ...branch, customerName });
    const joinedAt = `2026-01-0${index + 1}T00:00:00Z`;
    const cardNumber = `ZDR-${index}4AB56CD78EF`;
    const of = { ...branch, id: `card of ${id}`, customerId: id, programId: program.id, cardNumber };
    await programEnrollments.save([{ ...of, ...card, joinedAt, updatedAt: joinedAt }]);
  }
  const names: string[] = [];
  let after: string | null = null;
  do {
    const query = { kind: 'membership', sort } as const;
    const page = await rewardProgramService.pageEnrollments(branch, query, { after, limit: 1 });
    names.push(...page.records.map(({ customerName }) => customerName));
    after = page.next;
  } while (after);
  expect(names).toEqual(expected);
  // Nobody reads out a whole card.
  const found = { kind: 'membership', query: '14ab' } as const;
  expect(await rewardProgramService.pageEnrollments(branch, found, { after: null, limit: 9 })).toMatchObject({
    records: [{ customerName: 'Luz' }],
  });
});

test('a membership that has ended says so and gives nothing, until it is renewed and ends again', async () => {
  jest.useFakeTimers({ now: new Date('2026-08-01T02:00:00Z'), doNotFake: ['nextTick', 'setImmediate'] });
  const branch = { businessId: 'shop whose members leave', branchId: 'main' };
  const enter = () => enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  await enter();
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Ana' });
  const program = await rewardProgramService.saveProgram({
    ...branch,
    kind: 'membership',
    name: 'Suki',
    enabled: true,
    publicRegistrationEnabled: true,
    configuration: { validityMonths: 1 },
  });
  await rewardProgramService.enrollCustomer({ customerId, program });
  const stands = async (day: string) => {
    jest.setSystemTime(new Date(`${day}T02:00:00Z`));
    await enter();
    const [card] = await rewardProgramService.cardsOfCustomer(branch, customerId);
    if (!card) throw new Error('The card is gone.');
    const perks = await activeCardsOf(branch, customerId);
    return { card, says: [card.status, perks.length, await isMemberOf(branch, customerId)] };
  };
  expect((await stands('2026-09-01')).says).toEqual(['active', 1, true]);
  const { card, says } = await stands('2026-09-02');
  expect(says).toEqual(['expired', 0, false]);
  await setCardExpiry(card, '2026-10-15');
  expect((await stands('2026-10-15')).says).toEqual(['active', 1, true]);
  expect((await stands('2026-10-16')).says).toEqual(['expired', 0, false]);
  jest.useRealTimers();
});

import { randomUUID } from 'node:crypto';
import { qrHashOf, qrPayloadOf } from '@/apps/korvel/offline/customers/membershipCode';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { calculateStatus, getExpiryDate, membershipService } from './membershipService';

const branch = { businessId: randomUUID(), branchId: randomUUID() };
beforeEach(() => enterWorkplace({ userId: 'nena', ...branch, role: 'owner' }));

test.each([
  ['2026-06-02', 'active'],
  ['2026-06-03', 'expiring_soon'],
  ['2026-06-10T15:00:00Z', 'expiring_soon'],
  ['2026-06-11', 'expired'],
])('until June 10, a membership is on %s %s', (today, status) => {
  expect(calculateStatus({ status: 'active', expiresAt: '2026-06-10' }, today)).toBe(status);
});

test('a membership lasts its term, is found by its code, and ends when it is cancelled', async () => {
  expect([getExpiryDate('2024-02-29', 'yearly'), getExpiryDate('2024-11-15', 'quarterly')]).toEqual([
    '2025-03-01',
    '2025-02-15',
  ]);
  expect(qrHashOf('abc')).toBe('22ci');
  const member = {
    ...branch,
    customerId: randomUUID(),
    customerName: 'Luz',
    durationType: 'monthly' as const,
  };
  const [first, second] = [
    await membershipService.createMembership(member),
    await membershipService.createMembership({ ...member, customerName: 'Ana' }),
  ];
  expect([first.memberCode, second.memberCode]).toEqual(['PM-000001', 'PM-000002']);
  const verify = (text: string) => membershipService.verifyQr(branch.businessId, text);
  for (const text of [qrPayloadOf(first), qrHashOf(qrPayloadOf(first)), 'PM-000001']) {
    expect(await verify(text)).toMatchObject({
      found: true,
      membership: { id: first.id },
      benefitsAllowed: true,
    });
  }
  expect(await verify(qrPayloadOf({ ...first, businessId: 'other' }))).toMatchObject({ found: false });
  await expect(membershipService.cancelMembership(first.id, ' ')).rejects.toThrow('Reason is required');
  await membershipService.cancelMembership(first.id, 'Moved away');
  expect(await verify('PM-000001')).toMatchObject({ found: true, benefitsAllowed: false });
  const renewed = await membershipService.renewMembership(first.id, {
    durationType: 'lifetime',
    feeAmount: 900,
  });
  expect((await cashDrawerService.readDrawer(branch)).expectedCash).toBe(900);
  expect(renewed).toMatchObject({ status: 'active', memberCode: 'PM-000001' });
  expect([renewed.expiresAt, renewed.cancelledReason]).toEqual([undefined, undefined]);
  const history = (await membershipService.listHistory(first)).map(({ action }) => action);
  expect(history[0]).toBe('renewed');
  expect(history).toEqual(expect.arrayContaining(['qr_verified', 'cancelled']));
});

import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { rewardProgramService } from './rewardProgramService';
import { ensureSampleEnrollments } from './sampleCards';

const branch = { businessId: 'shop', branchId: 'main' };

test('the training customer gets rewards without a cloud', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const holder = { ...branch, customerId: 'korvel-demo:customer:1', customerName: 'Sample Customer' };
  await ensureSampleEnrollments(holder);
  await ensureSampleEnrollments(holder);
  const cards = await rewardProgramService.cardsOfCustomer(branch, holder.customerId);
  const cardOf = (kind: string) => cards.find((card) => card.kind === kind)?.id ?? '';
  expect(cards.map(({ kind, currentValue }) => `${kind} ${currentValue}`).sort()).toEqual([
    'membership 0',
    'points 60',
    'punch 7',
  ]);

  const { redeemProgramRewardAtPos, previewClaim, redeemClaim, pageEnrollments } = rewardProgramService;
  await expect(redeemProgramRewardAtPos(cardOf('punch'), 'sample-punch-reward')).rejects.toThrow(
    'Current punches: 7. Still needed: 3.',
  );
  const { claimCode } = await redeemProgramRewardAtPos(cardOf('points'), 'sample-points-discount');
  const { records } = await pageEnrollments(branch, { kind: 'points' }, { after: null, limit: 10 });
  expect(records.map(({ currentValue }) => currentValue)).toEqual([10]);
  expect(await previewClaim(`ZANDORO:PROGRAM-CLAIM:${claimCode.toLowerCase()}`)).toMatchObject({
    status: 'pending',
  });
  expect(await redeemClaim(claimCode, { receiptNumber: 'CLM-1' })).toMatchObject({ status: 'redeemed' });
  await expect(redeemClaim(claimCode)).rejects.toThrow('already claimed');
  const given = async (kind: 'points' | 'punch') =>
    (await rewardProgramService.listClaims(branch, kind)).length;
  expect([await given('points'), await given('punch')]).toEqual([1, 0]);
});

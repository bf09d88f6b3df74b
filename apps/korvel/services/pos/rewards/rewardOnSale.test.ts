import { randomUUID } from 'node:crypto';
import { loyaltyRewards } from '@/apps/korvel/offline/customers/loyaltyLedger';
import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { rewardOfClaim } from './rewardOnSale';

test('a reward of another branch is refused before its points are taken', async () => {
  const branch = { businessId: randomUUID(), branchId: randomUUID() };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const [now, rewardId] = [new Date().toISOString(), randomUUID()];
  const claim = { ...branch, id: randomUUID(), rewardId, rewardName: '₱20 off' } as RewardClaim;
  await expect(rewardOfClaim(claim)).rejects.toThrow('The branch that offers it gives it out.');
  const offer = {
    ...branch,
    id: rewardId,
    rewardType: 'cash',
    rewardName: '₱20 off',
    pointsCost: 3,
    cashValue: 20,
  } as const;
  await loyaltyRewards.save([{ ...offer, status: 'active', createdAt: now, updatedAt: now }]);
  expect(await rewardOfClaim(claim)).toEqual({ rewardType: 'discount', discountAmount: 20 });
});

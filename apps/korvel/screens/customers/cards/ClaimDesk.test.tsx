/*
 * Plays through a reward whose redeeming succeeds while its answer is lost, and checks that trying
 * again takes no further points and asks nothing more. Customer and points go through the real
 * services; only the claim calls are replaced.
 */
import { randomUUID } from 'node:crypto';
import { fireEvent, screen } from '@testing-library/react-native';
import type { RewardClaim } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { press } from '@/apps/korvel/screens/pos/testing/till';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { ClaimDesk } from './ClaimDesk';

test('a code whose answer got lost is given out without a second question, and takes its points once', async () => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const { id: customerId } = await customerService.createCustomer({ ...branch, customerName: 'Luz' });
  await loyaltyService.earnPoints({ ...branch, customerId, spendAmount: 5000 });
  // The cast lets the claim carry just the fields that this path needs.
  const claim = {
    ...branch,
    id: randomUUID(),
    claimCode: 'VAL-1',
    customerId,
    rewardName: 'Free wash',
    requirement: 20,
    snapshot: { rewardType: 'benefit' },
  } as RewardClaim;
  jest.spyOn(rewardProgramService, 'previewClaim').mockResolvedValue(claim);
  jest.spyOn(rewardProgramService, 'redeemClaim').mockImplementationOnce(async () => {
    // The cloud has taken them, and the till hears of it before somebody tries again.
    await loyaltyService.redeemPoints({ ...branch, customerId, points: 20, reason: 'Free wash' });
    throw new Error('The line was cut.');
  });
  // Does not undo the failure above: an implementation set for one call is used first, and this
  // answer serves the calls after it.
  jest.spyOn(rewardProgramService, 'redeemClaim').mockResolvedValue(claim);

  await openScreen(<ClaimDesk branch={branch} />);
  fireEvent.changeText(screen.getByLabelText('Reward code'), 'VAL-1');
  await press('Look up');
  await press('Give it out');
  await screen.findByText('Claim not redeemed');
  await press('OK');
  await press('Look up');
  // The customer starts with 50 points and the claim takes 20, which leaves 30. Had the desk read
  // the balance again on the second try, it would have found 30 and announced 10.
  await screen.findByText(/30 points remaining/);
});

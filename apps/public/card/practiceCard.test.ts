/*
 * Walks one sample customer from the public card to the counter: it enters a practice workplace,
 * enrols the customer, puts sample answers on the parent window, then looks up the card, claims a
 * reward and redeems the claim. The code that the claim returns ties the steps together, since the
 * second lookup must list it and the counter service must accept it.
 */
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { answersOfSamplePage } from '@/apps/korvel/services/customers/sampleCardAnswers';
import { ensureSampleEnrollments } from '@/apps/korvel/services/customers/sampleCards';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { claimProgramReward, lookUpCard } from './customerCard';

test('the page of a practice shop’s customer is answered by the app around it, and its rewards are good at the counter', async () => {
  const branch = { businessId: 'korvel-demo-shop', branchId: 'main' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const customer = { id: 'nena', customerName: 'Aling Nena' };
  await ensureSampleEnrollments({ ...branch, customerId: customer.id, customerName: customer.customerName });
  const shop = { businessName: 'Practice shop', businessVertical: 'cafe' };
  const korvelAnswers = answersOfSamplePage({ branch, customer, ...shop });
  Object.assign(window, { parent: { korvelAnswers } });

  const card = await lookUpCard('pass');
  expect(card).toMatchObject({ business_name: 'Practice shop', public_label: 'Aling N.', credit: undefined });
  const points = card?.programs.find(({ kind }) => kind === 'points');
  const claim = await claimProgramReward('pass', points?.id ?? '', 'sample-points-discount');
  const left = (await lookUpCard('pass'))?.programs.find(({ kind }) => kind === 'points');
  // For a points card lookUpCard takes current_value from available_to_claim, so 10 is what can
  // still be claimed with while this claim waits.
  expect(left).toMatchObject({ current_value: 10, claims: [{ claim_code: claim.claim_code }] });
  expect(await rewardProgramService.redeemClaim(claim.claim_code)).toMatchObject({ status: 'redeemed' });
});

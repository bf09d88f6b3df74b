import { fireEvent, screen } from '@testing-library/react-native';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { ensureSampleEnrollments } from '@/apps/korvel/services/customers/sampleCards';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { CustomerPremiumPassPanel } from './CustomerPremiumPassPanel';

test('a practice customer’s page opens on a phone without a cloud, and its reward is good at the counter', async () => {
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const customer = await customerService.createCustomer({ ...branch, customerName: 'Aling Nena' });
  await ensureSampleEnrollments({ ...branch, customerId: customer.id, customerName: customer.customerName });
  await openScreen(<CustomerPremiumPassPanel branch={branch} customer={customer} />);

  fireEvent.press(await screen.findByText('See the customer’s page'));
  await screen.findByText('Card of Aling N.');
  fireEvent.press((await screen.findAllByText('Claim'))[0] as never);
  const [code] = await screen.findAllByText(/^DEMO-/);
  expect(await rewardProgramService.redeemClaim(code?.props.children)).toMatchObject({ status: 'redeemed' });
  await screen.findByText('10 points available');
});

import { randomUUID } from 'node:crypto';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { EarnedRewards } from './EarnedRewards';

test('a guest gets their first stamp card at the counter, and no second one', async () => {
  const customer = { id: randomUUID(), customerName: 'Luz' };
  const scope = { businessId: 'test-business', branchId: 'test-branch' };
  const { session } = await openScreen(
    <EarnedRewards scope={scope} customer={customer} busy={false} onClaim={jest.fn()} />,
  );
  await act(async () => {
    const stored = { ...scope, ...customer, status: 'active' as const, createdAt: '', updatedAt: '' };
    await customers.save([stored]);
    for (const [kind, name] of [
      ['punch', 'Kape card'],
      ['membership', 'Suki'],
    ] as const) {
      const program = { ...session, kind, name, enabled: true, publicRegistrationEnabled: false };
      await rewardProgramService.saveProgram({ ...program, configuration: {} });
    }
  });
  await waitFor(() => screen.getByText('Give Kape card'));
  expect(screen.queryByText('Give Suki')).toBeNull();
  await act(async () => fireEvent.press(screen.getByText('Give Kape card')));
  await waitFor(() => expect(screen.queryByText('Give Kape card')).toBeNull());
  expect(await rewardProgramService.cardsOfCustomer(scope, customer.id)).toMatchObject([{ kind: 'punch' }]);
});

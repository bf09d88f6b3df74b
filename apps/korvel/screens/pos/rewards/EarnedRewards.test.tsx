import { randomUUID } from 'node:crypto';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import type { RewardCatalogItem } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import {
  activeCardsOf,
  claimEarnedReward,
  type EarnedReward,
  listEarnedRewards,
} from '@/apps/korvel/services/pos/rewards/earnedRewards';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { AppText } from '@/ui/AppText';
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
  screen.getByText(/^Kape card has no rewards yet/);
  expect(screen.queryByText(/has no active/)).toBeNull();
  expect(await rewardProgramService.cardsOfCustomer(scope, customer.id)).toMatchObject([{ kind: 'punch' }]);
});

test('a free item of which there is none left is not offered, and takes no stamps', async () => {
  const scope = { businessId: 'test-business', branchId: 'test-branch' };
  const { session } = await openScreen(<AppText>The counter</AppText>);
  const place = { ...scope, unit: 'pc', categoryId: '', sellingPrice: 90 };
  const { id: productId } = await createProduct({ ...place, name: 'Latte' });
  await recordStock([{ ...scope, productId, type: 'initial_stock', quantityDelta: 1 }]);
  const latte: RewardCatalogItem = {
    id: 'latte',
    name: 'Free latte',
    icon: 'gift',
    posItemReference: productId,
    requirement: 0,
    rewardType: 'product',
    usage: 'unlimited',
    active: true,
  };
  const program = await rewardProgramService.saveProgram({
    ...session,
    kind: 'punch',
    name: 'Kape card',
    enabled: true,
    publicRegistrationEnabled: false,
    configuration: { catalog: [latte] },
  });
  const { id: customerId } = await customerService.createCustomer({ ...scope, customerName: 'Luz' });
  await rewardProgramService.enrollCustomer({ customerId, program });
  const reward = async () => (await listEarnedRewards(scope, await activeCardsOf(scope, customerId)))[0];
  expect(await reward()).toMatchObject({ isOut: false });

  await recordStock([{ ...scope, productId, type: 'damaged', quantityDelta: -1 }]);
  const earned = await reward();
  expect(earned).toMatchObject({ isOut: true });
  const claim = jest.spyOn(rewardProgramService, 'redeemProgramRewardAtPos');
  await expect(claimEarnedReward(scope, earned as EarnedReward)).rejects.toThrow('out of stock');
  expect(claim).not.toHaveBeenCalled();
});

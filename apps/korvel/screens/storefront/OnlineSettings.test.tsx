import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { type OnlineStore, PLAIN_THEME } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { onlineStoreService } from '@/apps/korvel/services/storefront/onlineStoreService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { OnlineSettings } from './OnlineSettings';

test('a fee that is no number is asked for again: read as nothing, the shop would deliver for free', async () => {
  const save = jest.spyOn(onlineStoreService, 'saveSettings').mockResolvedValue();
  const branch = { businessId: 'test-business', branchId: 'test-branch' };
  const store = { status: 'published', displayName: 'Kay Nena', slug: 'kay-nena', theme: PLAIN_THEME };
  await openScreen(<OnlineSettings branch={branch} store={store as OnlineStore} />, {
    path: '/korvel/online-store',
  });
  const enter = async (fee: string) => {
    fireEvent.changeText(screen.getByLabelText('Delivery fee'), fee);
    await act(async () => fireEvent.press(screen.getByText('Save storefront')));
  };
  await enter('50 pesos');
  await waitFor(() => screen.getByText('Enter an amount like 5 or 12.50.'));
  expect(save).not.toHaveBeenCalled();
  await enter('₱1,050');
  await waitFor(() => expect(save).toHaveBeenCalledWith(branch, { deliveryFee: 1050 }));
});

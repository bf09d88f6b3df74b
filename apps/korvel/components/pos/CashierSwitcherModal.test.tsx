import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { getAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { CashierSwitcherModal } from './CashierSwitcherModal';

const press = (text: string) => act(async () => void fireEvent.press(screen.getByText(text)));

test.each([
  ['with the name alone changed', false],
  ['with the owner’s screens hidden', true],
])('an owner who hands over the till, %s, chooses a PIN first', async (_, hides) => {
  const onClose = jest.fn();
  const place = { businessId: 'test-business', branchId: 'test-branch' };
  await openScreen(
    <CashierSwitcherModal
      {...place}
      visible
      currentCashier="Nena"
      onClose={onClose}
      onSwitched={async () => undefined}
    />,
    { path: '/korvel/pos' },
  );
  fireEvent.changeText(await screen.findByLabelText('New cashier full name'), 'Ana Cruz');
  if (!hides) await press('Hide my owner-only screens');
  await press(hides ? 'Add & hand over the till' : 'Add & use on receipts');
  await screen.findByText('Owner PIN');
  expect(await getAssignedPosCashier()).toBeNull();

  for (const label of ['New PIN', 'The same PIN again']) {
    fireEvent.changeText(screen.getByLabelText(label), '2468');
  }
  await press('Save PIN');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(await getAssignedPosCashier()).toMatchObject({ name: 'Ana Cruz' });
  expect(cashierViewModeService.isActiveSync()).toBe(hides);
  expect((await verifyVoidPin('2468')).authorized).toBe(true);
});

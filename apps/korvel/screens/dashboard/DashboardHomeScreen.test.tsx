import { act, screen } from '@testing-library/react-native';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { homeSnapshots } from '@/apps/korvel/services/dashboard/homeFigures';
import { noticeDomains } from '@/apps/korvel/services/notifications/noticeSources';
import {
  type NotificationItem,
  toNotificationItem,
} from '@/apps/korvel/services/notifications/notificationItem';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { DashboardHomeScreen } from './DashboardHomeScreen';
import { homeDomains } from './useHome';

const branch = { businessId: 'test-business', branchId: 'test-branch' };

const sale = (id: string, amount: number, method: 'cash' | 'check' = 'cash', more = {}) => {
  const at = new Date().toISOString();
  return {
    ...branch,
    id,
    transactionNumber: `TX-${id}`,
    receiptNumber: `OR-${id}`,
    deviceId: 'till',
    items: [],
    payments: [{ method, amount, intentId: id, status: 'confirmed' as const, idempotencyKey: id }],
    subtotal: amount,
    discountTotal: 0,
    serviceChargeTotal: 0,
    taxTotal: 0,
    total: amount,
    status: 'completed' as const,
    syncStatus: 'synced' as const,
    createdAt: at,
    updatedAt: at,
    ...more,
  };
};

const openHome = (role: KorvelRole = 'owner') => openScreen(<DashboardHomeScreen />, { role });

// First, since what a role may do is kept once it was read.
test('until it is known what somebody may do, they are shown and offered nothing', async () => {
  await salesLedger.save([sale('a', 100)]);
  const known = await roleManagementService.getState();
  let tell = () => {};
  const reading = jest
    .spyOn(roleManagementService, 'getState')
    .mockReturnValue(new Promise((resolve) => (tell = () => resolve(known))));
  const readBefore = jest.spyOn(roleManagementService, 'peekState').mockReturnValue(undefined);
  await openHome('cashier');
  await act(async () => {});
  expect(screen.queryByText('POS')).toBeNull();
  expect(screen.queryByText('Sales today')).toBeNull();
  reading.mockRestore();
  readBefore.mockRestore();
  await act(async () => tell());
  expect(await screen.findByText('Sales today')).toBeTruthy();
  expect(screen.queryByText('Settings')).toBeNull();
});

test('before the first sale there is one thing to do, and then Home says what was earned today', async () => {
  await openHome();
  expect(await screen.findByText('Make your first sale')).toBeTruthy();
  // The button is in the header: it would lie on the figures.
  screen.getByRole('button', { name: 'Open support chat' });
  expect(screen.queryByText('Sales today')).toBeNull();
  await act(() =>
    salesLedger.save([
      sale('a', 100),
      sale('b', 50, 'check'),
      { ...sale('far', 900), branchId: 'other' },
      sale('old', 700, 'cash', { createdAt: '2026-01-05T04:00:00.000Z' }),
    ]),
  );
  expect(await screen.findByText('₱150.00')).toBeTruthy();
  // A check is a third of it: no method is left out.
  expect(screen.getByText('33%')).toBeTruthy();
});

test('nobody sees what another role saw on the same device', async () => {
  await salesLedger.save([sale('a', 100)]);
  await openHome();
  await screen.findByText('Activity Feed');
  screen.unmount();

  await openHome('cashier');
  expect(await screen.findByText('₱100.00 · Cash · OR-a').catch(() => null)).toBeNull();
  expect(screen.getByText('Sales today')).toBeTruthy();
  // How much there should be in a drawer is not for whoever counts it.
  expect(screen.queryByText('Actual Cashbox')).toBeNull();
  const own = homeSnapshots.of(branch.businessId, branch.branchId, 'cashier:sales+clockedIn+orders');
  expect(await own.latest()).toMatchObject({ sales: { total: 100 }, activity: undefined });
});

test('a reminder that comes while somebody looks stands below the tiles, and above them the next time', async () => {
  await salesLedger.save([sale('a', 100)]);
  const reminder = toNotificationItem(
    {
      id: 'meralco',
      category: 'money',
      title: 'Meralco is due today',
      message: 'Electricity',
      priority: 'urgent',
      isTask: true,
      createdAt: new Date().toISOString(),
    },
    branch,
  );
  let tell = () => {};
  const told = new Promise<NotificationItem[]>((resolve) => (tell = () => resolve([reminder])));
  const reading = jest.spyOn(notificationService, 'listVisible').mockReturnValue(told);
  const inOrder = () =>
    screen.getAllByText(/^(Bills|Meralco is due today)$/).map(({ props }) => props.children);

  await openHome();
  await screen.findByText('Bills');
  await act(async () => tell());
  await screen.findByText('Meralco is due today');
  expect(inOrder()).toEqual(['Bills', 'Meralco is due today']);
  screen.unmount();

  await openHome();
  await screen.findByText('Meralco is due today');
  expect(inOrder()).toEqual(['Meralco is due today', 'Bills']);
  reading.mockRestore();
});

test('Home counts no notices for counter staff at the owner’s device, whom their page refuses', async () => {
  await salesLedger.save([sale('a', 100)]);
  await openHome();
  await screen.findByText('Unread notifications');
  screen.unmount();
  const left = jest.spyOn(cashierViewModeService, 'getActivePermissionSetSync');
  left.mockReturnValue(['dashboard.view', 'transactions.view']);
  await openHome();
  await screen.findByText('Sales today');
  expect(screen.queryByText('Unread notifications')).toBeNull();
  left.mockRestore();
});

test('Home hears of all that its notices follow from: an online order came, and nobody there was told', () => {
  expect(homeDomains).toEqual(expect.arrayContaining([...noticeDomains]));
});

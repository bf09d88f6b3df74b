import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { ONLY_THE_OWNER } from '@/apps/korvel/services/sales/rules/whoMayVoid';
import { saveLocalPasswordVerifier } from '@/apps/korvel/services/session/login/offlinePassword';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { testDialogs } from '@/platform/testing/dialogs';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';
import { CompletionPanel } from './CompletionPanel';

jest.mock('@/apps/korvel/services/settings/voidPinService');

const sale: SaleTransaction = {
  id: 'tx-1',
  transactionNumber: 'TX-1',
  receiptNumber: 'RCP-1',
  businessId: 'shop',
  branchId: 'main',
  deviceId: 'd',
  items: [
    { id: 'i', catalogItemId: 'rice', productId: 'rice', name: 'Rice', price: 42, qty: 10, lineTotal: 420 },
  ],
  payments: [{ method: 'cash', amount: 420, intentId: 'p', status: 'confirmed', idempotencyKey: 'k' }],
  subtotal: 420,
  discountTotal: 0,
  serviceChargeTotal: 0,
  taxTotal: 0,
  total: 420,
  status: 'completed',
  syncStatus: 'pending',
  createdAt: '2026-01-05T06:30:00.000Z',
  updatedAt: '2026-01-05T06:30:00.000Z',
};

const press = (text: string) => act(async () => void fireEvent.press(screen.getByText(text)));
const type = async (pin: string) => {
  for (const digit of pin) await act(async () => void fireEvent.press(screen.getByLabelText(digit)));
};

async function open(onVoid = jest.fn(async () => undefined)) {
  const panel = { tendered: 500, change: 80, onNewSale: jest.fn(), onVoid };
  render(<CompletionPanel {...panel} tx={sale} />, { wrapper: NoWalkthrough });
  await act(async () => undefined);
  return onVoid;
}

test('says of a voided sale what goes back to the customer, and nothing of what they only owed', async () => {
  const pay = (method: 'cash' | 'utang', amount: number) => ({ ...sale.payments[0], method, amount });
  const payments = [pay('cash', 300), pay('utang', 120)] as SaleTransaction['payments'];
  const panel = { tendered: 500, change: 200, onNewSale: jest.fn(), onVoid: jest.fn() };
  render(<CompletionPanel {...panel} tx={{ ...sale, payments, status: 'voided' }} />, {
    wrapper: NoWalkthrough,
  });
  expect(await screen.findByText('Give back')).toBeTruthy();
  // Also beside the way that it was paid.
  expect(screen.getAllByText('₱300.00')).toHaveLength(2);
});

async function askForPin() {
  await press('Continue → Owner PIN');
  await screen.findByText('Owner Authorization');
}
async function explainVoid() {
  await press('Void');
  await press('Wrong item');
}

const place = { userId: 'u', businessId: 'shop', branchId: 'main' };

beforeEach(async () => {
  await enterWorkplace({ ...place, role: 'cashier' });
  jest.mocked(hasVoidPin).mockResolvedValue(true);
  jest.mocked(verifyVoidPin).mockImplementation(async (pin) => ({ authorized: pin === '2468' }));
});

test('shows the change first, and voids with a reason and the PIN of a manager', async () => {
  const onVoid = await open();
  expect(screen.getByText('₱80.00')).toBeTruthy();
  await explainVoid();
  await askForPin();
  await type('2468');
  await waitFor(() => expect(onVoid).toHaveBeenCalledWith('Wrong item', { by: 'Owner PIN' }));
  expect(await screen.findByText('New Sale')).toBeTruthy();
});

test('a wrong PIN is written down, and a failed void can be tried again', async () => {
  const failed = jest.spyOn(voidAuditService, 'recordFailedAttempt').mockResolvedValue(1);
  const onVoid = await open(
    jest.fn().mockRejectedValueOnce(new Error('no stock')).mockResolvedValue(undefined),
  );
  await explainVoid();
  await askForPin();
  await type('111111');
  expect(failed).toHaveBeenCalledWith('tx-1', 'TX-1');
  await type('2468');
  expect(testDialogs.shown()?.message).toBe('Failed to void transaction.');
  await act(async () => testDialogs.dismiss());
  await askForPin();
  await type('2468');
  await waitFor(() => expect(onVoid).toHaveBeenCalledTimes(2));
});

test('an owner without a PIN shows by their password who they are, and staff read at once that they cannot void', async () => {
  jest.mocked(hasVoidPin).mockResolvedValue(false);
  await open();
  await press('Void');
  expect(await screen.findByText(ONLY_THE_OWNER)).toBeTruthy();
  screen.unmount();

  const email = 'nena@shop.ph';
  await enterWorkplace({ ...place, role: 'owner', email });
  await saveLocalPasswordVerifier(email, 'sarisari1');
  const onVoid = await open();
  await press('Void');
  await press('Wrong item');
  await press('Void Sale');
  const field = await screen.findByLabelText('Your password');
  for (const [password, times] of [
    ['pandesal1', 0],
    ['sarisari1', 1],
  ] as const) {
    fireEvent.changeText(field, password);
    await press('Proceed as Owner');
    await waitFor(() => expect(onVoid).toHaveBeenCalledTimes(times));
  }
});

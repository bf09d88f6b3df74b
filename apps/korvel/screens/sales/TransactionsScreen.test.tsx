import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { refundsOfSale } from '@/apps/korvel/services/sales/saleLists';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { TransactionsScreen } from './TransactionsScreen';

const branch = { businessId: 'test-business', branchId: 'test-branch' };
const owner = { userId: 'nena', ...branch, role: 'owner' as const };
const rice = { ...branch, productId: 'rice' };

const stockOfRice = async () => (await levelsOf(branch, [rice]))[0]?.quantity;

/** Two kilos of rice at 50, and a bowl that was cooked. */
async function sell(): Promise<SaleTransaction> {
  await enterWorkplace(owner);
  await setVoidPin('2580');
  await recordStock([{ ...rice, type: 'initial_stock', quantityDelta: 10, sourceId: 'start' }]);
  const line = { catalogItemId: 'rice', productId: 'rice', name: 'Bigas', price: 50, qty: 2 };
  const bowl = {
    catalogItemId: 'goto',
    productId: 'goto',
    name: 'Goto',
    price: 60,
    qty: 1,
    inventoryPolicy: 'recipe' as const,
  };
  const { transaction } = await settleLocal({
    ...branch,
    sessionContext: owner,
    items: [line, bowl],
    payments: [{ method: 'cash', amount: 150 }],
    subtotal: 160,
    discountTotal: 10,
    taxTotal: 0,
    total: 150,
    idempotencyKey: 'settle:1',
    tenderContext: { settlementKey: 'settle:1', online: false, receiptPrefix: 'OR' },
  });
  expect(await stockOfRice()).toBe(8);
  return transaction;
}

// A notice that waits on the clock of an opened screen would hold up those of the next test.
afterEach(() => {
  act(() => jest.runOnlyPendingTimers());
  jest.useRealTimers();
});

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
async function enterPin(pin: string) {
  for (const digit of pin) {
    await act(async () => press(digit));
    await act(async () => {});
  }
}

async function openSale(sale: SaleTransaction) {
  const role = 'cashier';
  await openScreen(<TransactionsScreen />, { path: '/korvel/transactions', role });
  fireEvent.press(await screen.findByText('2 × Bigas, Goto'));
  await screen.findByText(sale.receiptNumber);
}

test('a cashier voids a sale with the owner’s PIN: its goods are back, and the void log has it once', async () => {
  const sale = await sell();
  await openSale(sale);
  press('Void');
  press('Wrong item');
  fireEvent.press(await screen.findByRole('button', { name: 'Continue → Owner PIN' }));
  await screen.findByText('Owner Authorization');
  await enterPin('1111');
  expect(await stockOfRice()).toBe(8);
  for (let digit = 0; digit < 4; digit += 1) await act(async () => press('Delete'));
  await enterPin('2580');
  await screen.findByText('Voided');
  expect(await stockOfRice()).toBe(10);
  expect(await voidAuditService.listVoids(branch)).toMatchObject([
    { transactionId: sale.id, reason: 'Wrong item', authorizedBy: 'Owner PIN', cashierUserId: 'test-user' },
  ]);
});

test('what comes back is paid back as it was paid, and only goods return to stock', async () => {
  const sale = await sell();
  await openSale(sale);
  press('Refund');
  await screen.findByText('available ×2 of 2');
  fireEvent.changeText(screen.getByLabelText('Quantity of Bigas'), '1');
  press('One more of Goto');
  fireEvent.changeText(screen.getByLabelText('Return reason *'), 'Panis');
  // 110 of 160, of which 150 were paid.
  await screen.findByText('₱103.13');
  press('Confirm Return & Restock');
  await screen.findByText('Owner Authorization');
  await enterPin('2580');
  await waitFor(async () => expect(await stockOfRice()).toBe(9));
  const [refund] = await refundsOfSale(branch.businessId, sale.id);
  expect(refund).toMatchObject({ amount: 103.13, reason: 'Panis', createdBy: 'test-user' });
  await screen.findByText('Refunded');
});

test('who counts blind finds the cash of the day in no sum, by a link neither', async () => {
  await enterWorkplace(owner);
  await saveBusinessProfile({ businessId: branch.businessId, blindRemittanceEnabled: true });
  const seen: boolean[] = [];
  for (const role of ['owner', 'cashier'] as const) {
    await openScreen(<TransactionsScreen initialTab="payments" />, { path: '/korvel/transactions', role });
    await waitFor(() => screen.getByText(role === 'owner' ? 'Payments' : 'Nothing here yet'));
    seen.push(screen.queryByText('Payments') !== null);
    screen.unmount();
  }
  expect(seen).toEqual([true, false]);
});

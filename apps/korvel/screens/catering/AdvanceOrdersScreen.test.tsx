import { randomUUID } from 'node:crypto';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { advanceOrderService } from '@/apps/korvel/services/orders/advanceOrderService';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { AdvanceOrdersScreen } from './AdvanceOrdersScreen';

const press = async (name: string | RegExp) => {
  await waitFor(() => expect(screen.queryAllByRole('button', { name })).not.toEqual([]));
  await act(async () => fireEvent.press(screen.getAllByRole('button', { name }).at(-1) as never));
};

afterEach(() => act(() => jest.runOnlyPendingTimersAsync()));

test('a change that the kitchen cannot cook is saved, says so, and is sent later; the order stays its customer’s', async () => {
  const role = 'owner';
  const path = '/korvel/advance-orders';
  const { session } = await openScreen(<AdvanceOrdersScreen />, { path, role, vertical: 'cafe' });
  const id = randomUUID();
  const puto: CartLine = {
    cartLineId: 'puto',
    catalogItemId: 'puto',
    productId: 'puto',
    name: 'Puto',
    price: 10,
    retailPrice: 10,
    qty: 20,
    unit: 'pc',
    baseUnit: 'pc',
    baseUnitQuantity: 1,
    appliedPriceTier: 'retail',
    itemKind: 'menu_item',
    inventoryPolicy: 'direct',
  };
  const stockOf = async () => (await levelsOf(session, [{ productId: 'puto' }]))[0]?.quantity;
  const customerId = await act(async () => {
    await customerService.createCustomer({ ...session, customerName: 'Ben', notes: 'Cousin of Aling Peña' });
    const customer = await customerService.createCustomer({ ...session, customerName: 'Aling Peña' });
    await recordStock([{ ...session, productId: 'puto', type: 'initial_stock', quantityDelta: 20 }]);
    const readyAt = '2099-01-02T10:00:00+08:00';
    const details = { customerId: customer.id, customerName: 'Aling Peña', readyAt, kitchenPrepAt: readyAt };
    await verticalPosService.createOrder({
      ...session,
      id,
      kind: 'advance',
      vertical: 'cafe',
      cart: [puto],
      details,
    });
    await verticalPosService.sendToPreparation({ ...session, orderId: id });
    return customer.id;
  });
  await press(/Aling Peña/);
  await press('Edit order');
  await press('More of Puto');
  await press('Save & Update KDS');
  await waitFor(() => screen.getByText('Saved, but not sent to the kitchen'));
  expect(await advanceOrderService.get(session, id)).toMatchObject({ customerId, total: 210, revision: 2 });
  await act(async () =>
    recordStock([{ ...session, productId: 'puto', type: 'purchase', quantityDelta: 5, sourceId: 'more' }]),
  );
  await press('Send to kitchen');
  await waitFor(async () => expect(await stockOf()).toBe(4));
});

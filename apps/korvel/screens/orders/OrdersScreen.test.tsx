import { act, screen, waitFor } from '@testing-library/react-native';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { press } from '@/apps/korvel/screens/pos/testing/till';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { changeOrder } from '@/apps/korvel/services/orders/changeOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { openScreen, tablet } from '@/apps/korvel/testing/openScreen';
import { OrdersScreen } from './OrdersScreen';

afterEach(() => act(() => jest.runOnlyPendingTimersAsync()));

test('a changed bill gets no customer whom it does not name, and a look at the lists changes nothing', async () => {
  const path = '/korvel/pos?parkedTab=advance';
  const role = 'owner';
  const { session } = await openScreen(<OrdersScreen role={role} initialTab="advance" />, {
    path,
    vertical: 'resto',
    size: tablet,
  });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const { cakeId, billId } = await act(async () => {
    // Found by every search for "Ana", and somebody else.
    await customerService.createCustomer({ ...branch, customerName: 'Ben Cruz', address: 'Santa Ana' });
    const dish = { catalogItemId: 'd', productId: 'd', name: 'Lomi', price: 100, retailPrice: 100, qty: 1 };
    const fixed = { unit: 'pc', baseUnit: 'pc', baseUnitQuantity: 1, appliedPriceTier: 'retail' } as const;
    const cart = [{ ...dish, ...fixed, itemKind: 'menu_item', inventoryPolicy: 'none' } as const];
    const order = { ...branch, vertical: 'resto', cart } as const;
    const { id } = await verticalPosService.createOrder({
      ...{ ...order, kind: 'advance' },
      details: { customerName: 'Cora', readyAt: '2026-12-24T12:00:00+08:00' },
    });
    await verticalPosService.sendToPreparation({ ...branch, orderId: id });
    await changeOrder({ ...branch, orderId: id }, ({ lines }) => ({
      changes: [{ of: lines.map((line) => line.id), set: { kitchen: 'completed' } }],
    }));
    const bill = await verticalPosService.createOrder({ ...order, details: { customerName: 'Ana' } });
    return { cakeId: id, billId: bill.id };
  });
  const before = await orders.get(branch, cakeId);
  await waitFor(() => screen.getByText('Cora'));
  await press('Unbilled');
  await waitFor(() => screen.getByText('Ana'));

  await press(/^Actions for/);
  await press('Edit Order');
  await waitFor(() => screen.getByText('Save & Update Devices · ₱100.00'));
  await press('More of Lomi');
  await press('Save & Update Devices · ₱200.00');
  await waitFor(() => screen.getByText('Order updated'));
  const changed = await orders.get(branch, billId);
  expect(changed && readOrder(changed)).toMatchObject({ balance: 200, details: { customerName: 'Ana' } });
  expect(changed && readOrder(changed).details.customerId).toBeUndefined();
  expect(await orders.get(branch, cakeId)).toEqual(before);
});

test('a waiter takes no cooked dish off a bill without the owner: its cash would be theirs', async () => {
  const role = 'owner';
  const { session } = await openScreen(<OrdersScreen role={role} />, {
    ...{ path: '/korvel/pos?parkedTab=unbilled', vertical: 'resto', size: tablet },
  });
  const { businessId, branchId } = session;
  const ref = await act(async () => {
    await setVoidPin('2468');
    const dish = { unit: 'pc', baseUnit: 'pc', baseUnitQuantity: 1, appliedPriceTier: 'retail' } as const;
    const goods = { ...dish, itemKind: 'menu_item', inventoryPolicy: 'none', qty: 1 } as const;
    const cart = ['Lomi', 'Lechon'].map((name) => ({
      ...{ ...goods, name, catalogItemId: name, productId: name, price: 100, retailPrice: 100 },
    }));
    const order = await verticalPosService.createOrder({ businessId, branchId, vertical: 'resto', cart });
    const sent = { businessId, branchId, orderId: order.id };
    await verticalPosService.sendToPreparation(sent);
    return sent;
  });
  await waitFor(() => screen.getByRole('button', { name: /^Actions for/ }));
  await press(/^Actions for/);
  await press('Edit Order');
  await waitFor(() => screen.getByText('Save & Update Devices · ₱200.00'));
  await press('Remove Lechon');
  await press('Save & Update Devices · ₱100.00');
  await waitFor(() => screen.getByText('Owner Authorization'));
  expect(await verticalPosService.getOrder(ref)).toMatchObject({ total: 200 });
});

import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { salonCommissions } from '@/apps/korvel/offline/salon/commissionRecords';
import { lastSale, openEmptyTill, press } from '@/apps/korvel/screens/pos/testing/till';
import { TransactionDetailPanel } from '@/apps/korvel/screens/sales/TransactionDetailPanel';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { payPart } from '@/apps/korvel/services/orders/bills/payPart';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { openScreen, tablet } from '@/apps/korvel/testing/openScreen';
import { philippineBusinessDate } from '@/platform/values/businessDate';

const hold = async (table: string) => {
  const cell = await screen.findByText(table);
  await act(async () => fireEvent(cell, 'longPress'));
  await waitFor(() => screen.getByText('Move'));
};

afterEach(() => act(() => jest.runOnlyPendingTimersAsync()));

test('a table is held to be moved, and to be paid with another: four taps for two tables', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
  const branch = { businessId, branchId };
  const soup = { catalogItemId: 's', productId: 's', name: 'Sinigang', inventoryPolicy: 'none' } as const;
  const unit = { unit: 'bowl', baseUnit: 'bowl', baseUnitQuantity: 1, appliedPriceTier: 'retail' } as const;
  await act(async () => {
    for (const tableLabel of ['5', '7']) {
      await verticalPosService.createOrder({
        ...branch,
        vertical: 'resto',
        details: { tableLabel, orderType: 'dine_in' },
        cart: [{ ...soup, ...unit, price: 180, retailPrice: 180, qty: 1 }],
      });
    }
  });
  const bills = async () => (await orders.find(branch)).map(operationalOrderOf);

  await hold('5');
  await press('Move');
  await act(async () => fireEvent.changeText(screen.getByLabelText('Table / counter'), '9'));
  await act(async () => fireEvent(screen.getByLabelText('Table / counter'), 'submitEditing'));
  await waitFor(async () =>
    expect((await bills()).map(({ tableLabel }) => tableLabel).sort()).toEqual(['7', '9']),
  );

  await hold('9');
  await press(/^Table 7, ₱180.00/);
  await press('Pay · ₱360.00');
  await waitFor(() => screen.getByText('Complete Sale'));
  // A waiter's phone brings one of them another soup.
  const [bill] = await bills();
  await act(() =>
    verticalPosService.syncOrderCart({
      ...branch,
      orderId: bill?.id ?? '',
      cart: [{ ...soup, ...unit, price: 180, retailPrice: 180, qty: 2 }],
    }),
  );
  await waitFor(() => screen.getByText(/^It comes to ₱540.00 now, and not to ₱360.00/));
  await press('OK');
  await press('Complete Sale');
  await waitFor(async () => expect((await bills()).map(({ status }) => status)).toEqual(['paid', 'paid']));
  // The sum that was handed over, and a line for each bill.
  await waitFor(() => expect(screen.getAllByText('₱540.00').length).toBeGreaterThan(1));
});

const unit = { unit: 'pcs', baseUnit: 'pcs', baseUnitQuantity: 1, appliedPriceTier: 'retail' } as const;
const dish = (name: string, price: number) => ({
  ...unit,
  inventoryPolicy: 'none' as const,
  qty: 1,
  catalogItemId: name,
  productId: name,
  name,
  price,
  retailPrice: price,
});

test('a cake that was ordered yesterday says when somebody comes for it, and not how old it is', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
  const branch = { businessId, branchId };
  await act(async () => {
    const { id: orderId } = await verticalPosService.createOrder({
      ...branch,
      vertical: 'resto',
      kind: 'advance',
      details: { customerName: 'Cora', readyAt: `${philippineBusinessDate()}T10:00:00+08:00` },
      cart: [dish('Mango Cake', 850)],
    });
    await verticalPosService.sendToPreparation({ ...branch, orderId });
  });
  await screen.findByText('Open bills (1)');
  await press('Open bills (1)');
  await screen.findByText(/^10:00\sAM$/);
});

test('guests split a bill while a waiter calls a dish off: their parts are of what is left', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
  const branch = { businessId, branchId };
  const details = { tableLabel: '5', orderType: 'dine_in' } as const;
  const cart = [dish('Sinigang', 180), dish('Kanin', 20)];
  const bill = await act(() =>
    verticalPosService.createOrder({ ...branch, vertical: 'resto', details, cart }),
  );
  await hold('5');
  await press('Split');
  await waitFor(() => screen.getByText('Take ₱100.00'));
  const lineId = bill.lines[1]?.id ?? '';
  await act(async () => {
    await verticalPosService.cancelOrderLine({ ...branch, orderId: bill.id, lineId, reason: 'Wrong item' });
  });
  await waitFor(() => screen.getByText('Take ₱90.00'));
});

test('guests who want to pay their parts are found behind the payment, too', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
  const details = { tableLabel: '5', orderType: 'dine_in' } as const;
  const cart = [dish('Sinigang', 180), dish('Kanin', 20)];
  await act(() => verticalPosService.createOrder({ businessId, branchId, vertical: 'resto', details, cart }));
  await hold('5');
  await press('Add more');
  await press(/^Charge ₱200.00/);
  await press('Several ways of paying');
  await press('Between guests');
  // The kitchen had nothing of it yet.
  await waitFor(() => screen.getByText('Sent to kitchen and saved'));
  await press('Done');
  await press('Take ₱100.00');
  await waitFor(() => screen.getByText('Complete Sale'));
  expect((await orders.find({ businessId, branchId })).map(({ payments }) => payments)).toEqual([[]]);
});

test.each([
  ['Forgotten discount', 'None', 'Senior 10%', 'Take ₱90.00'],
  ['Wrong payment', 'Senior 10%', 'GCash', 'To pay: ₱90.00'],
])(
  'the last guest of two is charged again, with a discount on their part once: %s',
  async (reason, discount, then, told) => {
    const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
    const details = { tableLabel: '5', orderType: 'dine_in' } as const;
    const cart = [dish('Sinigang', 180), dish('Kanin', 20)];
    await act(() =>
      verticalPosService.createOrder({ businessId, branchId, vertical: 'resto', details, cart }),
    );
    const choose = async (label: string) => {
      await press(label);
      if (label !== 'Senior 10%') return;
      await act(async () => fireEvent.changeText(await screen.findByLabelText('ID No.'), 'OSCA-77'));
    };
    await hold('5');
    for (const label of ['Split', 'Take ₱100.00', 'Complete Sale', 'Next guest']) await press(label);
    await choose(discount);
    // The last receipt has a time of its own.
    await act(() => jest.advanceTimersByTimeAsync(1000));
    for (const label of [/^Take ₱/, 'Complete Sale', 'New Sale']) await press(label);
    screen.unmount();
    const sale = await lastSale({ businessId });
    await openScreen(<TransactionDetailPanel id={sale?.id ?? ''} onClose={jest.fn()} />, {
      vertical: 'resto',
    });
    for (const label of ['Void', reason, 'Void Sale']) await press(label);
    await choose(then);
    await screen.findByText(told);
  },
);

test('a forgotten discount on a cake is for all of it, also for what was paid ahead', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'cafe', size: tablet });
  const place = { businessId, branchId, businessVertical: 'cafe' } as const;
  const cash = (amount: number) => ({ payments: [{ method: 'cash' as const, amount }], tendered: amount });
  const sale = await act(async () => {
    const order = {
      ...place,
      kind: 'advance',
      vertical: 'cafe',
      details: {},
      cart: [dish('Cake', 1000)],
    } as const;
    const ref = { ...place, orderId: (await verticalPosService.createOrder(order)).id };
    await payPart(ref, { share: 500, key: 'deposit', payment: cash(500) }, place);
    const cart = createPosCart(businessId);
    const ready = await verticalPosService.getOrder(ref);
    if (ready) cart.resumeOperationalOrder(ready);
    return settleCart(cart, cash(500), place);
  });
  screen.unmount();
  await openScreen(<TransactionDetailPanel id={sale?.id ?? ''} onClose={jest.fn()} />, { vertical: 'cafe' });
  for (const label of ['Void', 'Forgotten discount', 'Void Sale', 'Discount', 'Senior 10%'])
    await press(label);
  await screen.findByText('Discount applied: −₱100.00');
});

test('who was told what to pay hears that the bill comes to more by now', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'salon', size: tablet });
  const ref = { businessId, branchId, orderId: 'bill' };
  const details = { customerName: 'Maria' };
  const cart = [dish('Shampoo', 200)];
  await act(() => verticalPosService.createOrder({ ...ref, id: 'bill', vertical: 'salon', details, cart }));
  await press('Maria');
  await press('Charge ₱200.00');
  await waitFor(() => screen.getByText('Complete Sale'));
  await act(() => verticalPosService.syncOrderCart({ ...ref, cart: [...cart, dish('Hair wax', 150)] }));
  await waitFor(() => screen.getByText(/^It comes to ₱350.00 now, and not to ₱200.00/));
  await press('OK');
  await press('Complete Sale');
  await press('New Sale');
});

test('a dish that a guest has paid for is called off: the cashier hears what goes back', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'resto', size: tablet });
  await act(async () => {
    await verticalPosService.createOrder({
      businessId,
      branchId,
      vertical: 'resto',
      details: { tableLabel: '5', orderType: 'dine_in' },
      cart: [dish('Sinigang', 180), dish('Kanin', 20)],
    });
  });
  await hold('5');
  await press(/^Actions for/);
  await press('Send to kitchen');
  await press('OK');
  await press('Split');
  await waitFor(() => screen.getByText('Take ₱100.00'));
  await press('Take ₱100.00');
  await waitFor(() => screen.getByText('Complete Sale'));
  await press('Complete Sale');
  await waitFor(() => screen.getByText('Next guest'));
  await press('Next guest');
  await press('Close');
  await press('5');
  await waitFor(() => screen.getByLabelText('Remove Sinigang'));
  await press('Remove Sinigang');
  await press('Wrong item');
  // The guest's receipt is over ₱100: it stands for the rice that they had, too.
  await waitFor(() => screen.getByText('₱80.00 more was paid than is owed. Refund that much of a receipt.'));
  expect(screen.queryByLabelText('Remove Kanin')).toBeNull();
});

test('a mother pays for herself and her daughter in a salon, once somebody is down for both services', async () => {
  const { businessId, branchId } = await openEmptyTill({ vertical: 'salon', size: tablet });
  const branch = { businessId, branchId };
  await act(async () => {
    const { id: employeeId, fullName: employeeName } = await employeeService.createEmployee({
      ...branch,
      fullName: 'Bea Santos',
      role: 'cashier',
    });
    const done = { employeeId, employeeName, role: 'main', splitMode: 'preset' } as const;
    const left = { ...done, employeeId: 'left', employeeName: 'Carla Reyes' };
    for (const customerName of ['Maria', 'Lea']) {
      const technicianAssignments = customerName === 'Maria' ? [done, left] : [];
      const service = { ...dish('Haircut', 200), itemKind: 'service' as const, technicianAssignments };
      await verticalPosService.createOrder({
        ...branch,
        vertical: 'salon',
        details: { customerName },
        cart: [service],
      });
    }
  });
  const payBoth = async () => {
    const first = await screen.findByText('Maria');
    await act(async () => fireEvent(first, 'longPress'));
    await press(/^Lea, ₱200.00/);
    await press('Pay · ₱400.00');
  };
  // Who helped has left the salon since, and the other one did it all.
  await press('Maria');
  await press('Change Haircut');
  await press('Carla Reyes');
  await press('Done');
  await press('Park');
  await payBoth();
  await press('OK');
  await press('Change Haircut');
  await press('Bea Santos');
  await press('Done');
  await press('Park');
  // The list has heard of it.
  await act(() => jest.advanceTimersByTimeAsync(1000));
  await payBoth();
  await press('Complete Sale');
  await waitFor(async () =>
    expect((await salonCommissions.find(branch)).map(({ employeeName }) => employeeName)).toEqual([
      'Bea Santos',
      'Bea Santos',
    ]),
  );
});

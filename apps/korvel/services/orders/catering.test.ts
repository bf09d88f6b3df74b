import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { cateringWorkspaceService as catering } from './cateringWorkspaceService';
import { dispatchDueAdvanceOrders } from './dispatchDueOrders';
import { payPart } from './payPart';

const branch = { businessId: 'shop', branchId: 'main' };
const session = { userId: 'ana', ...branch, role: 'owner' as const };
const lumpia = {
  catalogItemId: 'lumpia',
  productId: 'lumpia',
  name: 'Lumpia',
  inventoryPolicy: 'direct',
} as const;
const details = {
  ...{ customerId: 'luz', customerName: 'Luz', eventType: 'Binyag', eventDate: '2099-01-02' },
  ...{ pax: 80, pricePerPax: 250, kitchenPrepAt: '2020-01-01T05:00:00+08:00' },
};

test('a christening for 80 is paid in parts, cooked once for every guest, and never for less than was paid', async () => {
  await enterWorkplace(session);
  await recordStock([{ ...branch, productId: 'lumpia', type: 'initial_stock', quantityDelta: 100 }]);
  const additionalFees = [
    { id: 'tent', label: 'Tent', mode: 'overall', amount: 1500 },
    { id: 'cake', label: 'Cake', mode: 'per_pax', amount: 10 },
  ] as const;
  const input = { ...branch, vertical: 'resto', details, additionalFees, menuSelections: [lumpia] } as const;
  await expect(catering.create({ ...input, details: { ...details, pax: 0 } })).rejects.toThrow(
    'Enter the client',
  );
  const { id: orderId, grandTotal, bookingNumber } = await catering.create(input);
  expect([grandTotal, bookingNumber]).toEqual([22_300, expect.stringMatching(/^CAT-\d{8}-\w{6}$/)]);
  const ref = { ...branch, orderId };

  const pay = (amount: number) =>
    payPart(
      ref,
      {
        share: amount,
        key: String(amount),
        payment: { payments: [{ method: 'cash', amount }], tendered: amount },
      },
      { ...branch, businessVertical: 'resto' },
    );
  await pay(20_000);
  await expect(pay(2300.01)).rejects.toThrow('Only ₱2,300.00 is still owed');
  expect(await catering.page({ ...branch, show: 'upcoming', search: 'luz' })).toMatchObject({
    records: [{ balanceDue: 2300, kitchenDispatchState: 'scheduled', payments: [{ kind: 'deposit' }] }],
  });
  expect(await catering.figures(branch)).toEqual({ booked: 22_300, collected: 20_000, due: 2300, count: 1 });
  await expect(catering.reviseBooking({ ...ref, details: { pax: 60 } })).rejects.toThrow('already received');
  const smaller = await catering.reviseBooking({
    ...ref,
    details: { pax: 79 },
    additionalFees: [additionalFees[0]],
  });
  expect(smaller.booking).toMatchObject({ grandTotal: 21_250, menuSelections: [{ name: 'Lumpia' }] });

  expect(await dispatchDueAdvanceOrders(branch)).toHaveLength(1);
  expect(await dispatchDueAdvanceOrders(branch)).toEqual([]);
  const left = async () => (await levelsOf(branch, [lumpia]))[0]?.quantity;
  expect(await left()).toBe(21);
  // Ten more come: the kitchen has not finished, and cooks for all of them once.
  const more = await catering.reviseBooking({ ...ref, details: { pax: 89 } });
  expect([more.notSent, await left()]).toEqual([undefined, 11]);
  expect(await catering.voidBooking({ ...ref, reason: 'Moved' })).toMatchObject({
    status: 'cancelled',
    overpaid: 20_000,
  });
  expect(await left()).toBe(100);
  await expect(catering.reviseBooking({ ...ref, details })).rejects.toThrow('Closed catering bookings');
});

import { deliveries, type RiderAssignment } from '@/apps/korvel/offline/riders/riderRecords';
import { changeOrder } from '@/apps/korvel/services/orders/changeOrder';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { saveOpenBill } from '@/apps/korvel/services/pos/openBills';
import { transactionService } from '@/apps/korvel/services/sales/transactionService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { riderDispatchService } from './riderDispatchService';

const scope = { businessId: 'shop', branchId: 'main' };
const session = { ...scope, userId: 'nena', role: 'owner' } as const;

test('what goes to a customer waits for a rider, with what is to be collected, until one has it', async () => {
  await enterWorkplace(session);
  const cart = createPosCart(scope.businessId);
  const dish = { itemKind: 'menu_item', inventoryPolicy: 'none', status: 'available', unit: 'cup' } as const;
  cart.addProduct({ ...dish, id: 'latte', productId: 'latte', name: 'Latte', price: 100 });
  cart.setServing({ deliveryAddress: 'Purok 2', deliveryContact: '0917 555 0101' });
  cart.selectOrderType('delivery');
  await saveOpenBill(
    cart,
    { ...scope, businessVertical: 'cafe' },
    { paymentFlow: 'pay_on_bill_out', sends: true },
  );
  const sale = { productId: 'rice', catalogItemId: 'rice', name: 'Rice', price: 50, qty: 1 };
  const paid = { subtotal: 50, discountTotal: 0, taxTotal: 0, total: 50 };
  for (const orderType of ['take_out', 'delivery'] as const) {
    await transactionService.settleLocal({
      ...{ ...scope, ...paid, sessionContext: session, orderType, deliveryAddress: 'Purok 3' },
      items: [{ ...sale, inventoryPolicy: 'none' }],
      payments: [{ method: 'cash', amount: 50 }],
      tenderContext: { settlementKey: orderType, online: false },
    });
  }
  const { jobs } = await riderDispatchService.list(scope);
  expect(jobs.map(({ address, toCollect }) => [address, toCollect]).sort()).toEqual([
    ['Purok 2', 100],
    ['Purok 3', 0],
  ]);
  const rider = await riderDispatchService.addRider({ ...scope, displayName: 'Jun' });
  for (const job of jobs) await riderDispatchService.assign(scope, rider.id, job);
  expect(await riderDispatchService.list(scope)).toMatchObject({
    jobs: [],
    riders: [{ status: 'assigned' }],
  });

  // What was brought on a busy day does not wait for a rider again, and nobody pays twice at the door.
  const [own, paidAtCounter] = await riderDispatchService.ofRider(scope, rider.id);
  const [bill, done] = own?.toCollect ? [own, paidAtCounter] : [paidAtCounter, own];
  await riderDispatchService.updateAssignment(scope, done?.id ?? '', 'delivered');
  const later = new Date(Date.now() + 1000).toISOString();
  await deliveries.save(
    Array.from({ length: 100 }, (_, index) => ({
      ...(done as RiderAssignment),
      ...{ id: `later-${index}`, orderId: `later-${index}`, status: 'delivered', assignedAt: later },
    })),
  );
  expect((await riderDispatchService.list(scope)).jobs).toEqual([]);
  const payment = { amount: 100, tenders: [{ method: 'gcash' as const, amount: 100 }] };
  await changeOrder({ ...scope, orderId: bill?.orderId ?? '' }, () => ({ payments: [payment] }));
  expect(await riderDispatchService.ofRider(scope, rider.id)).toMatchObject([{ toCollect: 0 }]);
});

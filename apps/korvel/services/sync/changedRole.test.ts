/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { PosProduct } from '@/apps/korvel/offline/pos/records';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('@/apps/korvel/services/pos/openBills') as typeof import('@/apps/korvel/services/pos/openBills')),
});

const haircut: PosProduct = {
  ...{ id: 'cut', productId: 'cut', name: 'Haircut', price: 150, unit: 'service', status: 'available' },
  ...{ itemKind: 'service', inventoryPolicy: 'none' },
};

test('who is made a cashier has the bills that were open before, and who is one no more has none', async () => {
  const business = await openTestBusiness({ load, vertical: 'salon' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const role = 'vertical_operator' as const;
  const tess = { ...(await hire(business.cloud, business.shop, role)), role };
  const [counter, phone] = [await business.openTill(), await business.openTill(undefined, tess)];
  const open = async () => {
    const cart = counter.own.createPosCart(businessId);
    cart.addProduct(haircut);
    const order = await counter.own.saveOpenBill(cart, { ...branch, businessVertical: 'salon' }, {});
    return { ...branch, orderId: order?.id ?? '' };
  };
  const has = async (ref: Awaited<ReturnType<typeof open>>) =>
    (await phone.own.verticalPosService.getOrder(ref)) !== undefined;
  const become = (next: string) =>
    business.cloud.sql(
      `update public.korvel_users set role_id = '${next}' where auth_user_id = '${tess.user}'`,
    );

  const before = await open();
  await until(() => phone.own.wasPulled('orders', branch));
  expect(await has(before)).toBe(false);
  await become('cashier');
  const after = await open();
  await until(async () => (await has(before)) && (await has(after)));
  await become(role);
  await open();
  await until(async () => !(await has(before)) && !(await has(after)));
  await business.end();
});

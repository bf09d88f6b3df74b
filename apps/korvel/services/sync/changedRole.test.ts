/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import type { PosProduct } from '@/apps/korvel/offline/pos/types';
import { openTestBusiness, sessionOf, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/session/verifiedSession') as typeof import('@/apps/korvel/offline/session/verifiedSession')),
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('@/apps/korvel/services/orders/verticalPosService') as typeof import('@/apps/korvel/services/orders/verticalPosService')),
  ...(require('@/apps/korvel/services/pos/cart/posCart') as typeof import('@/apps/korvel/services/pos/cart/posCart')),
  ...(require('@/apps/korvel/services/orders/bills/openBills') as typeof import('@/apps/korvel/services/orders/bills/openBills')),
  ...(require('@/apps/korvel/services/session/accounts/membershipWatch') as typeof import('@/apps/korvel/services/session/accounts/membershipWatch')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

const haircut: PosProduct = {
  id: 'cut',
  productId: 'cut',
  name: 'Haircut',
  price: 150,
  unit: 'service',
  status: 'available',
  itemKind: 'service',
  inventoryPolicy: 'none',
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

  const session = await phone.own.enterWorkplace({ ...sessionOf(tess), businessVertical: 'salon' });
  const before = await open();
  await until(() => phone.own.wasPulled('orders', branch));
  expect(await has(before)).toBe(false);
  const told = jest.fn();
  const stop = phone.own.watchMembership(session, told, undefined, told);
  await become('cashier');
  const after = await open();
  await until(async () => (await has(before)) && (await has(after)));
  // She may do it without logging in again.
  await until(async () => told.mock.calls.length > 0);
  expect(await phone.own.loadVerifiedKorvelSession()).toMatchObject({ role: 'cashier', branchId });
  stop();
  await become(role);
  await open();
  await until(async () => !(await has(before)) && !(await has(after)));
  await business.end();
});

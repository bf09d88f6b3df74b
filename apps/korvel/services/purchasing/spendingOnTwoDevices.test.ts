/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

const load = () => ({
  ...(require('./billService') as typeof import('./billService')),
  ...(require('./expenseService') as typeof import('./expenseService')),
  ...(require('@/apps/korvel/offline/cash/cashLedger') as typeof import('@/apps/korvel/offline/cash/cashLedger')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a bill that two devices pay apart from each other is paid once, and what is deleted offline stays away', async () => {
  const business = await openTestBusiness({ load });
  const { openTill, session } = business;
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const [office, shop] = [await openTill(), await openTill()];
  for (const { own } of [office, shop]) await own.enterWorkplace(session);
  const light = { ...branch, name: 'Meralco', amount: 1250, dueDate: businessDateIn(3) };
  const bill = await office.own.billService.addBill(light);
  const today = philippineBusinessDate();
  const ice = { ...branch, amount: 45, categoryId: 'supplies', categoryName: 'Supplies', date: today };
  const expense = await office.own.expenseService.addExpense({ ...ice, description: 'Yelo' });
  await until(async () => (await shop.own.billService.page(branch)).records.length === 1);
  await until(async () => (await shop.own.expenseService.count(branch)) === 1);

  for (const device of [office, shop]) device.setOnline(false);
  await office.own.billService.markPaid(branch, bill.id, { paymentMethod: 'gcash' });
  await shop.own.billService.markPaid(branch, bill.id, { cashSource: 'cash_drawer' });
  await shop.own.expenseService.deleteExpense(branch, expense.id);
  office.setOnline(true);
  const inCloud = async () => {
    const deductions = business.shop.device.from('korvel_drawer_deductions');
    return (await deductions.select('payment_method, amount').throwOnError()).data ?? [];
  };
  await until(async () => (await inCloud()).length === 1);
  shop.setOnline(true);
  const paidOut = async ({ own }: typeof shop) =>
    (await own.drawerDeductions.find(branch)).map(({ paymentMethod, amount }) => [paymentMethod, amount]);
  await until(async () => JSON.stringify(await paidOut(shop)) === JSON.stringify([['gcash', 1250]]));
  await until(async () => (await office.own.expenseService.count(branch)) === 0);
  expect(await inCloud()).toEqual([{ payment_method: 'gcash', amount: 1250 }]);
  expect(await paidOut(office)).toEqual([['gcash', 1250]]);
  const told = async ({ own }: typeof shop) => {
    const { paymentMethod, cashSource } = (await own.billService.getBill(branch, bill.id)) ?? {};
    return JSON.stringify([paymentMethod, cashSource]);
  };
  for (const device of [office, shop]) await until(async () => (await told(device)) === '["gcash",null]');
  await business.end();
});

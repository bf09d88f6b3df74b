/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';

process.env.EXPO_PUBLIC_WEB_APP_URL = 'https://shop.example';

const load = () => ({
  ...(require('./billReminders') as typeof import('./billReminders')),
  ...(require('./billService') as typeof import('./billService')),
  ...(require('./spendingNotices') as typeof import('./spendingNotices')),
  ...(require('./supplierBills') as typeof import('./supplierBills')),
  ...(require('@/apps/korvel/offline/audit/auditEventRecords') as typeof import('@/apps/korvel/offline/audit/auditEventRecords')),
  ...(require('@/apps/korvel/services/quotations/papers/publicLinks') as typeof import('@/apps/korvel/services/quotations/papers/publicLinks')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('two devices pay parts of one bill apart from each other: both count, on all devices and on its page', async () => {
  const business = await openTestBusiness({ load, vertical: 'duvozoz' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [office, shop] = [await business.openTill(), await business.openTill()];
  for (const { own } of [office, shop]) await own.enterWorkplace(business.session);
  const sent = {
    ...branch,
    supplierName: 'Luzon Feeds',
    billNumber: 'LF-881',
    amount: 1000,
    billDate: businessDateIn(-40),
    dueDate: businessDateIn(-10),
  };
  const bill = await office.own.supplierBills.create(sent);
  const { token } = await office.own.linkTo({ ...branch, about: 'bill', recordId: bill.id });
  await until(async () => (await shop.own.billService.getBill(branch, bill.id)) !== undefined);
  const again881 = shop.own.supplierBills.create({ ...sent, billNumber: 'lf-881 ', dueDate: undefined });
  await expect(again881).rejects.toThrow('This bill was entered already.');

  for (const device of [office, shop]) device.setOnline(false);
  const cash = { method: 'cash', amount: 400 } as const;
  const first = await office.own.supplierBills.pay(branch, bill.id, [cash], { key: 'first' });
  expect(first).toMatchObject({ balance: 600, status: 'overdue' });
  // A second press, and one who still sees the old balance.
  await office.own.supplierBills.pay(branch, bill.id, [cash], { key: 'first' });
  const again = office.own.supplierBills.pay(branch, bill.id, [{ ...cash, amount: 1000 }], { key: 'again' });
  await expect(again).rejects.toThrow('Payment cannot exceed the remaining balance.');
  const transfer = { method: 'bank_transfer', amount: 600, reference: 'LB 7' } as const;
  await shop.own.supplierBills.pay(branch, bill.id, [transfer], { key: 'second' });
  for (const device of [office, shop]) device.setOnline(true);

  for (const { own } of [office, shop]) {
    await until(async () => (await own.billService.getBill(branch, bill.id))?.status === 'paid');
    expect(await own.billService.getBill(branch, bill.id)).toMatchObject({ balance: 0 });
    expect(await own.supplierBills.sum(branch)).toBe(0);
    expect(await own.billService.paidThisMonth(branch)).toBe(1000);
  }
  const stranger = business.cloud.device();
  const page = async () => (await stranger.rpc('plenbo_public_bill_lookup', { p_token: token })).data;
  await until(async () => (await page())?.status === 'paid');
  expect(await page()).toMatchObject({
    billNumber: 'LF-881',
    supplierName: 'Luzon Feeds',
    originalAmount: 1000,
    remainingBalance: 0,
    payments: expect.arrayContaining([
      expect.objectContaining({ amount: 600, reference: 'LB 7', effectiveAt: philippineBusinessDate() }),
      expect.objectContaining({ amount: 400 }),
    ]),
  });

  const called = await office.own.supplierBills.create({ ...sent, billNumber: 'LF-880' });
  await office.own.supplierBills.pay(branch, called.id, [{ ...cash, amount: 100 }], { key: 'heard' });
  await until(async () => (await shop.own.billService.getBill(branch, called.id))?.balance === 900);
  // A paper that both enter while they are apart is there twice, and somebody hears of it.
  for (const device of [office, shop]) device.setOnline(false);
  for (const { own } of [office, shop]) await own.supplierBills.create({ ...sent, billNumber: 'LF-882' });
  // Nor does the one hear that the other has called off what they pay.
  await office.own.supplierBills.cancel(branch, called.id, 'Sent back');
  await shop.own.supplierBills.pay(branch, called.id, [cash], { key: 'unheard' });
  for (const device of [office, shop]) device.setOnline(true);
  const schedule = { billUpcomingDays: [], billOverdueDays: [] } as never;
  for (const { own } of [office, shop]) {
    await until(async () => {
      const told = await own.billReminders.list(branch, schedule);
      return told.filter(({ title }) => title === 'Bill entered twice').length === 1;
    });
    await until(async () => {
      const told = await own.paidBillNotices.list(branch, schedule);
      return told.some(({ message }) => message.includes('₱400.00 was paid, though'));
    });
  }
  await office.own.billService.takeBackPayment(branch, called.id, 'unheard:0');
  await until(async () => (await shop.own.billService.getBill(branch, called.id))?.balance === 900);
  const [told] = await office.own.auditEvents.find(branch, {
    where: 'entity_id = ?',
    params: [called.id],
    order: 'created_at DESC',
  });
  expect(told).toMatchObject({ summary: 'Bill payment taken back', amount: 400 });
  await business.end();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { openTestBusiness, sessionOf, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('@/apps/korvel/offline/salon/commissionRecords') as typeof import('@/apps/korvel/offline/salon/commissionRecords')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/sales/saleChanges') as typeof import('@/apps/korvel/services/sales/saleChanges')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('./salonService') as typeof import('./salonService')),
});

test('a cashier sells what a stylist did; two devices that were apart both pay for it, and the next release takes it back', async () => {
  const business = await openTestBusiness({ load, vertical: 'salon' });
  const { session, openTill } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const role = 'cashier';
  const cashier = { ...(await hire(business.cloud, business.shop, role)), role } as const;
  const [office, phone] = [await openTill(), await openTill()];
  for (const { own } of [office, phone]) await own.enterWorkplace(session);
  const ana = await office.own.employeeService.createEmployee({
    ...{ ...branch, fullName: 'Ana Cruz', role: 'cashier', salaryType: 'commission', payrollEnabled: true },
  });
  await office.own.salonService.saveRate({ ...branch, mode: 'percentage', value: 40 });
  const till = await openTill(undefined, cashier);
  await till.own.enterWorkplace(sessionOf(cashier));
  await until(async () => (await till.own.salonService.ratesOf(branch)).length === 1);

  const sell = (settlementKey: string, price: number) =>
    till.own.settleLocal({
      ...{ ...branch, sessionContext: sessionOf(cashier), idempotencyKey: settlementKey },
      items: [
        {
          ...{ catalogItemId: 'cut', productId: 'cut', name: 'Haircut', price, qty: 1, itemKind: 'service' },
          ...{ inventoryPolicy: 'none' },
          technicianAssignments: [
            { employeeId: ana.id, employeeName: ana.fullName, role: 'main', splitMode: 'preset' },
          ],
        },
      ],
      payments: [{ method: 'cash', amount: price }],
      ...{ subtotal: price, discountTotal: 0, taxTotal: 0, total: price },
      tenderContext: { settlementKey, online: true, receiptPrefix: 'OR' },
    });
  const openAt = async ({ own }: typeof office) =>
    (await own.salonService.listOpen(branch)).map(({ left }) => left);
  const release = async ({ own }: typeof office) => {
    const open = await own.salonService.listOpen(branch);
    return own.salonService.release(branch, ana.id, new Map(open.map(({ id, left }) => [id, left])));
  };
  await sell('settle:1', 500);
  for (const device of [office, phone]) await until(async () => (await openAt(device)).join() === '200');
  await expect(release(till)).rejects.toThrow('Your role');

  for (const device of [office, phone]) device.setOnline(false);
  for (const device of [office, phone]) expect((await release(device)).totalReleased).toBe(200);
  for (const device of [office, phone]) device.setOnline(true);
  for (const device of [office, phone]) await until(async () => (await openAt(device)).join() === '-200');
  const { transaction: last } = await sell('settle:2', 1000);
  await until(async () => (await openAt(phone)).length === 2);
  expect((await release(phone)).totalReleased).toBe(200);
  const back = { reason: 'Wrong client', approval: approvedBy('Owner') };
  await till.own.voidTransaction(branch.businessId, last.id, back);
  await until(async () => (await openAt(office)).join() === '-400');
  // Who only sells has no wages on their device.
  expect(await till.own.commissionReleases.count(branch)).toBe(0);
  await business.end();
});

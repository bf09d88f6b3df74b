/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';
import { saleOf, sell } from '@/cloud/testing/sales';

const load = () => ({
  ...(require('@/apps/korvel/services/audit/trailActivities') as typeof import('@/apps/korvel/services/audit/trailActivities')),
  ...(require('@/apps/korvel/services/customers/creditService') as typeof import('@/apps/korvel/services/customers/creditService')),
  ...(require('@/apps/korvel/services/customers/customerNews') as typeof import('@/apps/korvel/services/customers/customerNews')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/payroll/loanService') as typeof import('@/apps/korvel/services/payroll/loanService')),
  ...(require('@/apps/korvel/services/sales/saleNews') as typeof import('@/apps/korvel/services/sales/saleNews')),
  ...(require('@/apps/korvel/services/sync/features/featuresHere') as typeof import('@/apps/korvel/services/sync/features/featuresHere')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a phone that keeps no sales of the branch reads what was sold, who owes and paid their utang, and what staff were lent', async () => {
  const { cloud, session, openTill, end, shop } = await openTestBusiness({ load });
  const { businessId, branchId } = session;
  const branch = { businessId, branchId };
  const { own: till } = await openTill();
  await till.enterWorkplace(session);
  const { id } = await till.creditService.openAccount({
    ...branch,
    customerName: 'Ben',
    customerPhone: '09171234567',
  });
  await till.creditService.charge(id, 300, 'Rice');
  await till.creditService.recordPayment(id, 100);

  const { id: employeeId } = await till.employeeService.createEmployee({
    ...branch,
    fullName: 'Ana Cruz',
    role: 'cashier',
  });
  const loan = { ...branch, employeeId, amount: 3000, monthlyDeduction: 500, reason: 'Loan' };
  await till.loanService.addLoan(loan);

  const watcher = await hire(cloud, shop, 'owner_monitor');
  const { own: phone } = await openTill(undefined, { ...watcher, role: 'owner_monitor' });
  await phone.enterWorkplace({ ...session, userId: watcher.user, role: 'owner_monitor' });
  const days = { from: '2020-01-01', until: '2099-12-31' };
  const page = {
    from: '',
    until: '2099-12-31T00:00:00.000Z',
    limit: 50,
    search: '',
    toldAs: [],
    isFromAfar: true,
  };
  const told = async () => {
    const sources = [phone.utangActivities, phone.customerActivities];
    const events = (await Promise.all(sources.map((source) => source.read(branch, page)))).flat();
    return events.map(({ title, description }) => `${title}: ${description}`).sort();
  };
  await until(async () => (await told()).length === 4);
  await cloud.sql(
    `insert into korvel_customer_events (id, business_id, customer_id, type, title, created_at, updated_at)
     select gen_random_uuid(), business_id, id, 'registered_online', 'Registered Online', now(), now() from korvel_customers`,
  );
  expect(await told()).toEqual([
    expect.stringMatching(/^Customer Added: Ben/),
    expect.stringMatching(/^Registered Online: Ben/),
    expect.stringMatching(/^Utang Added: Ben · ₱300.00 · Rice/),
    expect.stringMatching(/^Utang Opened: Ben · ₱/),
    expect.stringMatching(/^Utang Paid: Ben · ₱100.00 · Cash/),
  ]);
  const sale = saleOf(shop, 50);
  await sell(shop, sale);
  await sell(shop, saleOf(shop, 75));
  const found = await phone.saleActivities.read(branch, {
    ...page,
    search: sale.receiptNumber.toLowerCase(),
  });
  expect(found.map(({ title, description }) => `${title}: ${description}`)).toEqual([
    `Sale: ₱50.00 · Cash · ${sale.receiptNumber}`,
  ]);
  expect(await phone.saleActivities.read(branch, page)).toHaveLength(2);
  // On the page that it opens with, too, where wages stand for those alone who may see them.
  const onPage = async () => {
    const { timeline } = await phone.featuresFromAfar(branch, true);
    return timeline?.rows.map(({ title, subtitle }) => `${title}: ${subtitle}`) ?? [];
  };
  await until(async () => (await onPage()).includes('Staff debt added: Ana Cruz · ₱3,000.00 · Loan · Owner'));
  expect(await onPage()).toEqual(
    expect.arrayContaining([expect.stringMatching(/^Sale: ₱50/), expect.stringMatching(/^Utang Paid: Ben/)]),
  );
  const counts = await phone.trailActivities.countAll?.(branch, days);
  // With the drawer, which the first cash has opened.
  expect(counts).toMatchObject({ customer: 5, sales: 3 });
  await end();
});

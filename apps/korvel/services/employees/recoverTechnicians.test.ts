/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('@/apps/korvel/offline/employees/staffRecords') as typeof import('@/apps/korvel/offline/employees/staffRecords')),
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/salon/commissionSalePart') as typeof import('@/apps/korvel/services/salon/commissionSalePart')),
  ...(require('@/apps/korvel/offline/store/businessFile') as typeof import('@/apps/korvel/offline/store/businessFile')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('a technician whom only sales know is staff again, and one whom this device has yet to meet stays as they are', async () => {
  const business = await openTestBusiness({ load, vertical: 'salon' });
  const { shop, session } = business;
  const place = { businessId: shop.business, branchId: shop.branch };
  const office = await business.openTill();
  await office.own.enterWorkplace(session);
  const { commissionSalePart, employeeService, salesLedger, staffRecords, writeTogether } = office.own;
  const hire = (fullName: string) =>
    employeeService.createEmployee({ ...place, fullName, role: 'cashier', salaryAmount: 700 });
  const inCloud = () =>
    business.cloud.sql<{ name: string }>('select full_name as name from korvel_employees order by 1');
  const mara = await hire('Mara');
  const gone = await hire('Nilo');
  await employeeService.deleteEmployee(gone.id);
  await until(async () =>
    business.cloud.sql('select 1 from korvel_employees').then((rows) => rows.length === 2),
  );

  const liza = randomUUID();
  const now = new Date().toISOString();
  const sale = {
    id: randomUUID(),
    ...place,
    createdAt: now,
    updatedAt: now,
    payments: [],
    total: 0,
    items: [
      {
        id: 'cut',
        itemKind: 'service',
        price: 300,
        qty: 1,
        technicianAssignments: [mara, gone, { id: liza, fullName: ' Liza ' }].map(({ id, fullName }) => ({
          employeeId: id,
          employeeName: fullName,
        })),
      },
    ],
  };
  await writeTogether(async (together) => {
    const [sold] = await salesLedger.save([sale as unknown as SaleTransaction], together);
    if (sold) await commissionSalePart.sold?.(sold, together, {});
  });
  // This device has taken in the sales, and not yet the staff.
  await writeTogether((together) => staffRecords.sync.deleteRows(shop.business, [mara.id], together));
  const list = () => employeeService.listAllEmployees(shop.business, shop.branch);
  office.setOnline(false);
  await list();
  office.setOnline(true);
  await until(async () => (await list()).length === 2);
  await until(async () => (await inCloud()).length === 3);
  expect(await list()).toMatchObject([
    { id: liza, fullName: 'Liza', salaryType: 'commission' },
    { fullName: 'Mara', salaryAmount: 700 },
  ]);
  await business.end();
});

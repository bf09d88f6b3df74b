/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import {
  openTestBusiness,
  sessionOf,
  type TestBusiness,
  until,
} from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./handInWhatIsLeft') as typeof import('./handInWhatIsLeft')),
  ...(require('@/apps/korvel/offline/employees/employeeCache') as typeof import('@/apps/korvel/offline/employees/employeeCache')),
  ...(require('@/apps/korvel/offline/inventory/stockLedger') as typeof import('@/apps/korvel/offline/inventory/stockLedger')),
  ...(require('@/apps/korvel/services/attendance/attendanceService') as typeof import('@/apps/korvel/services/attendance/attendanceService')),
  ...(require('@/apps/korvel/services/customers/creditService') as typeof import('@/apps/korvel/services/customers/creditService')),
  ...(require('@/apps/korvel/services/sales/lookedAt') as typeof import('@/apps/korvel/services/sales/lookedAt')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/accounts/membershipWatch') as typeof import('@/apps/korvel/services/session/accounts/membershipWatch')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

let business: TestBusiness<ReturnType<typeof load>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
afterAll(() => business.end());

test('what a cashier sold and was paid on their own phone without a network, before they heard that they were let go, counts once the owner says so', async () => {
  const { session, cloud, shop } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const worker = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
  const [office, phone] = [await business.openTill(), await business.openTill(undefined, worker)];
  await office.own.enterWorkplace(session);
  const cashier: KorvelSession & typeof branch = { ...sessionOf(worker), ...branch };
  await phone.own.enterWorkplace(cashier);

  const productId = randomUUID();
  const sell = (key: string, method: 'cash' | 'utang', customerId?: string) =>
    phone.own.settleLocal({
      ...branch,
      sessionContext: cashier,
      customerId,
      creditDueDate: '2099-01-01',
      items: [{ name: 'Rice', price: 50, qty: 4, catalogItemId: productId, productId }],
      payments: [{ method, amount: 200 }],
      subtotal: 200,
      discountTotal: 0,
      taxTotal: 0,
      total: 200,
      idempotencyKey: key,
      tenderContext: { settlementKey: key, online: true, receiptPrefix: 'OR' },
    });
  const owed = async () =>
    (await office.own.creditService.listAccounts(branch.businessId, branch.branchId))[0]?.balance;
  const stock = async () => (await office.own.summedLevels(branch, [{ productId }]))[0]?.quantity;

  const account = await phone.own.creditService.openAccount({ ...branch, customerName: 'Luz' });
  await sell('before', 'utang', account.customerId);
  await until(async () => (await owed()) === 200 && (await stock()) === -4);
  const self = async () =>
    (await phone.own.loadEmployeeCache()).employees.find(
      ({ userAccountId }) => userAccountId === worker.user,
    );
  await until(async () => (await self()) !== undefined);
  const employee = await self();
  phone.setOnline(false);
  await sell('without a network', 'cash');
  await phone.own.creditService.recordPayment(account.id, 150);
  if (employee) await phone.own.attendanceService.clock({ branch, employee });
  await cloud.sql(`update korvel_users set status = 'inactive' where auth_user_id = '${worker.user}'`);
  const standings: string[] = [];
  const stop = phone.own.watchMembership(
    cashier,
    (standing) => standings.push(standing),
    () => phone.own.handInWhatIsLeft(),
  );
  phone.setOnline(true);
  await until(async () => standings.length > 0);
  stop();
  expect(standings).toEqual(['suspended']);

  const lines = async () => (await office.own.pageToLookAt(branch, null, 9)).records;
  // The entries come in several parts.
  const [all] = await cloud.sql<{ parts: number }>('select max(number)::int as parts from korvel.left_calls');
  await until(async () => (await lines()).some((one) => one.kind === 'left' && one.upTo === all?.parts));
  const [line] = await lines();
  expect(line).toMatchObject({ amount: 200, count: 1, paid: 150, others: 1, sentBy: { id: worker.user } });
  expect([await owed(), await stock()]).toEqual([200, -4]);

  // More comes while the owner decides without a network.
  office.setOnline(false);
  if (line) await office.own.decide(line, 'back');
  expect(await lines()).toEqual([]);
  await cloud.sql(`update korvel_to_look_at set updated_at = now(), record = record || '{"upTo": 99}'`);
  office.setOnline(true);
  await until(async () => (await lines()).length === 1);
  const [again] = await lines();
  if (again) expect(await office.own.decide(again, 'right')).toBeUndefined();
  await until(async () => (await owed()) === 50 && (await stock()) === -8);
  expect(await lines()).toEqual([]);
  expect(await cloud.sql('select from korvel_attendance_entries')).toHaveLength(1);
});

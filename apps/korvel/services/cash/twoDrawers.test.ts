/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { cashSale } from '@/apps/korvel/testing/cashSale';
import { openTestBusiness, sessionOf, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

const load = () => ({
  ...(require('./otherBranches') as typeof import('./otherBranches')),
  ...(require('@/apps/korvel/services/pos/payments/paymentSettingsService') as typeof import('@/apps/korvel/services/pos/payments/paymentSettingsService')),
  ...(require('@/apps/korvel/services/remittance/remittanceHistory') as typeof import('@/apps/korvel/services/remittance/remittanceHistory')),
  ...(require('@/apps/korvel/services/remittance/remittanceDrafts') as typeof import('@/apps/korvel/services/remittance/remittanceDrafts')),
  ...(require('@/apps/korvel/services/remittance/submitRemittance') as typeof import('@/apps/korvel/services/remittance/submitRemittance')),
  ...(require('@/apps/korvel/services/remittance/settleRemittance') as typeof import('@/apps/korvel/services/remittance/settleRemittance')),
  ...(require('@/apps/korvel/services/remittance/reviewRemittance') as typeof import('@/apps/korvel/services/remittance/reviewRemittance')),
  ...(require('./cashDrawerService') as typeof import('./cashDrawerService')),
  ...(require('./cashMovements') as typeof import('./cashMovements')),
  ...(require('@/apps/korvel/services/sales/saleChanges') as typeof import('@/apps/korvel/services/sales/saleChanges')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Own = ReturnType<typeof load>;

test('each till has a drawer of its own, and the owner sees on a phone what is in both', async () => {
  const business = await openTestBusiness({ load });
  const { openTill, session, shop, cloud } = business;
  const { businessId, branchId } = session;
  const manager = {
    ...(await hire(cloud, shop, 'branch_sales_manager')),
    role: 'branch_sales_manager' as const,
  };
  const [counter, phone] = [await openTill(undefined, manager), await openTill()];
  const atCounter = sessionOf(manager);
  await counter.own.enterWorkplace(atCounter);
  await phone.own.enterWorkplace(session);
  const sell = async ({ own }: { own: Own }, key: string, total: number) => {
    const { transaction } = await own.settleLocal(cashSale(atCounter, total, { key }));
    return transaction;
  };

  // In the morning, before any till is open, the owner puts change into the drawer and says so on the phone.
  await phone.own.cashDrawerService.setOpeningBalance(session, 200);
  const first = await sell(counter, 'a', 100.1);
  await sell(counter, 'b', 50);
  const third = await sell(counter, 'c', 70);
  const readOwn = () => counter.own.cashDrawerService.getCurrentDrawer(businessId, branchId);
  await until(async () => (await readOwn()).openingBalance === 200);
  const drawer = await readOwn();
  expect(drawer).toMatchObject({ shiftId: first.shiftId, expectedCash: 420.1, transactionCount: 3 });
  const seen = async () =>
    (await phone.own.cashDrawerService.listBranchDrawers(businessId, branchId)).map(
      ({ posUnitId, openingBalance, expectedCash }) => [posUnitId, openingBalance, expectedCash],
    );
  await until(async () => (await seen())[0]?.[2] === 420.1);

  // There was more change than that; and the owner pays for ice.
  await phone.own.cashDrawerService.setOpeningBalance(drawer, 500);
  const expense = {
    businessId,
    branchId,
    sourceType: 'expense' as const,
    label: 'Ice',
    paymentMethod: 'cash' as const,
    amount: 45,
  };
  expect(await phone.own.cashDrawerService.readSpendingDrawer(session)).toMatchObject({
    posUnitId: drawer.posUnitId,
    expectedCash: 720.1,
    isOwn: false,
  });
  expect((await phone.own.cashDrawerService.listOpenDrawers(session)).usual).toBeUndefined();
  await phone.own.recordDeduction(expense);
  counter.setOnline(false);
  await counter.own.recordCashMovement(drawer, 'in', { amount: 20, remarks: 'Coins' });
  const back = { reason: 'Wet', approval: approvedBy('Ana') };
  await counter.own.voidTransaction(businessId, third.id, back);
  counter.setOnline(true);
  const both = async () => {
    const own = await counter.own.cashDrawerService.listBranchDrawers(businessId, branchId);
    return [own[0]?.expectedCash, ...(await seen())];
  };
  const expected = [625.1, [drawer.posUnitId, 500, 625.1]];
  await until(async () => JSON.stringify(await both()) === JSON.stringify(expected)).catch(() => undefined);
  expect(await both()).toEqual(expected);
  await expect(
    counter.own.recordCashMovement(drawer, 'out', { amount: 625.11, remarks: 'Too much' }),
  ).rejects.toThrow('available in the current drawer');

  // The count is kept for a while, also in the cloud, and takes nothing out of the drawer.
  const draft = await counter.own.createDraft(drawer);
  await until(async () => (await phone.own.getRemittance(businessId, draft.id)) !== undefined);
  expect(await seen()).toEqual([[drawer.posUnitId, 500, 625.1]]);

  // The counter hands over; then both devices decide about it, and neither knows of the other.
  const { own } = counter;
  const { id } = await own.submitRemittance({
    ...drawer,
    expectedCash: 625.1,
    actualRemittance: 625.1,
    idempotencyKey: 'evening',
    draftId: draft.id,
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    remittedAt: new Date().toISOString(),
    varianceItems: [],
  });
  const known = () => phone.own.getRemittance(businessId, id);
  await until(async () => (await known())?.status === 'pending_owner_approval');
  expect([id, await seen()]).toEqual([draft.id, []]);
  await until(
    async () =>
      (
        await cloud.sql<{ of: string }>(
          'select shift_status || counted_cash::float as of from korvel_cashbox_snapshots',
        )
      )[0]?.of === 'remitted625.1',
  );
  counter.setOnline(false);
  await own.reviewRemittance(businessId, id, { decision: 'disapprove_no_remittance' });
  await phone.own.reviewRemittance(businessId, id, { decision: 'approve_no_deduction' });
  const cloudStatus = `select status from korvel_remittances where id = '${id}'`;
  await until(async () => (await cloud.sql<{ status: string }>(cloudStatus))[0]?.status === 'approved');
  expect((await own.cashDrawerService.readDrawer(drawer)).expectedCash).toBe(625.1);
  counter.setOnline(true);
  await until(async () => (await own.getRemittance(businessId, id))?.status === 'approved');
  expect(await own.getRemittance(businessId, id)).not.toHaveProperty('rejectionReason');
  expect((await own.cashDrawerService.readDrawer(drawer)).expectedCash).toBe(0);

  // The owner takes the next cash themselves: what is missing of it is missing at the counter.
  await sell(counter, 'd', 30);
  await until(async () => {
    const [next] = await phone.own.cashDrawerService.listBranchDrawers(businessId, branchId);
    return next?.expectedCash === 30 && next.shiftId !== undefined;
  });
  const taken = await phone.own.settleRemittance({
    ...drawer,
    expectedCash: 30,
    actualRemittance: 20,
    idempotencyKey: 'night',
    recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
    overallReason: 'Nobody knows',
    varianceItems: [{ type: 'unresolved_shortage', title: 'Missing', amount: 10 }],
  });
  expect(taken).toMatchObject({ shift: { cashierId: atCounter.userId }, createdBy: session.userId });
  await until(async () => (await own.cashDrawerService.readDrawer(drawer)).expectedCash === 0);

  // A count that was kept on the phone is handed over on both, while they are apart: neither takes the place of the other.
  await sell(counter, 'e', 40);
  await until(async () => (await phone.own.cashDrawerService.readDrawer(drawer)).expectedCash === 40);
  const { id: draftId } = await phone.own.createDraft(drawer);
  await until(async () => (await own.getRemittance(businessId, draftId)) !== undefined);
  counter.setOnline(false);
  await sell(counter, 'f', 5);
  const hands = [
    [phone, 40],
    [counter, 45],
  ] as const;
  for (const [till, cash] of hands) {
    await till.own.submitRemittance({
      ...drawer,
      expectedCash: cash,
      actualRemittance: cash,
      idempotencyKey: `kept ${cash}`,
      draftId,
      recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
      varianceItems: [],
    });
  }
  counter.setOnline(true);
  for (const [till] of hands) {
    await until(async () => {
      const { records } = await till.own.pageRemittances({ businessId, branchIds: [branchId] });
      return records.map(({ expectedCash }) => expectedCash).join() === '45,40,30,625.1';
    });
    expect((await till.own.cashDrawerService.readDrawer(drawer)).expectedCash).toBe(0);
  }

  // At the counter, customers pay to what the owner has set up on the phone.
  await phone.own.paymentSettingsService.update('gcash', { accountNumber: '0917' }, session);
  await until(async () => (await own.paymentSettingsService.getAll(session)).gcash.accountNumber === '0917');

  // Another branch hands over as well, and the owner decides without going there.
  const [elsewhere, theirs, part] = [randomUUID(), randomUUID(), randomUUID()];
  await cloud.sql(`insert into korvel_branches (id, business_id, branch_name)
    values ('${elsewhere}', '${businessId}', 'Second')`);
  await cloud.sql(`insert into korvel_remittances (id, business_id, branch_id, business_date, status, record)
    values ('${theirs}', '${businessId}', '${elsewhere}', '2026-03-02', 'pending_owner_approval',
      '{"shift": {}, "coveredTransactions": [], "deductions": [], "varianceItems": [], "difference": 0,
        "partIds": ["${part}"]}')`);
  await cloud.sql(`insert into korvel_remittance_parts (id, business_id, branch_id, remittance_id, record)
    values ('${part}', '${businessId}', '${elsewhere}', '${theirs}',
      '{"coveredTransactions": [{"transactionId": "far", "receiptNumber": "OR-9"}], "deductions": []}')`);
  await phone.own.refreshRemittances(businessId, [elsewhere]);
  const listed = await phone.own.pageRemittances({ businessId, branchIds: [branchId, elsewhere] });
  const [newest, , , ...before] = listed.records.map((remittance) => remittance.id);
  expect([newest, ...before]).toEqual([theirs, taken.id, id]);
  const whole = await phone.own.getRemittance(businessId, theirs);
  expect(whole?.coveredTransactions).toMatchObject([{ receiptNumber: 'OR-9' }]);
  await phone.own.reviewRemittance(businessId, theirs, { decision: 'approve_no_deduction' });
  await until(
    async () =>
      (await cloud.sql(`select 1 from korvel_remittances where id = '${theirs}' and status = 'approved'`))
        .length > 0,
  );

  await business.end();
});

/** @jest-environment ./cloud/testing/nodeEnvironment.ts */

import { randomUUID } from 'node:crypto';
import { openTestBusiness, sessionOf, type TestTill, until } from '@/apps/korvel/testing/openTestBusiness';
import { hire } from '@/cloud/testing/openShop';

/**
 * The modules are required on each call of load, not once at the top of the file. The typeof
 * imports beside them only supply types and are gone at run time.
 */
const load = () => ({
  ...(require('./cashDrawerService') as typeof import('./cashDrawerService')),
  ...(require('./cashMovements') as typeof import('./cashMovements')),
  ...(require('@/apps/korvel/offline/devices/posUnit') as typeof import('@/apps/korvel/offline/devices/posUnit')),
  ...(require('@/apps/korvel/services/remittance/submitRemittance') as typeof import('@/apps/korvel/services/remittance/submitRemittance')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});
type Till = TestTill<ReturnType<typeof load>>;

test('a float that waits for the next till lies in one drawer, whichever tills open apart', async () => {
  const business = await openTestBusiness({ load });
  const { session, shop, cloud } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const phone = await business.openTill();
  await phone.own.enterWorkplace(session);
  // Hires a cashier, opens a till for them and enters the workplace before asking for the device's
  // unit, which held and handOver later use to tell the drawers apart.
  const openAs = async (firstName: string) => {
    const hired = { ...(await hire(cloud, shop, 'cashier')), role: 'cashier' as const };
    const till = await business.openTill(undefined, hired);
    const worker = { ...sessionOf(hired), firstName };
    await till.own.enterWorkplace(worker);
    return { ...till, worker, unit: await till.own.unitOfDevice(branch.branchId) };
  };
  const [ana, ben] = [await openAs('Ana'), await openAs('Ben')];
  // One key serves as idempotency key and settlement key, and it is fresh for each call, so two
  // calls are two sales of 50 and not a repeat of one.
  const sell = async ({ own, worker }: Awaited<ReturnType<typeof openAs>>) => {
    const key = randomUUID();
    await own.settleLocal({
      ...branch,
      sessionContext: worker,
      items: [{ name: 'Soap', price: 50, qty: 1, catalogItemId: 'soap', productId: 'soap' }],
      payments: [{ method: 'cash', amount: 50 }],
      subtotal: 50,
      discountTotal: 0,
      taxTotal: 0,
      total: 50,
      idempotencyKey: key,
      tenderContext: { settlementKey: key, online: false, receiptPrefix: 'or' },
    });
  };
  // Turns the drawers a till knows of into one sorted text, so their order doesn't matter. A
  // drawer of neither cashier shows its raw posUnitId, as "next" does for the waiting float, and
  // no drawers give an empty text.
  const held = async ({ own }: Till) =>
    (await own.cashDrawerService.listBranchDrawers(branch.businessId, branch.branchId))
      .map(({ posUnitId, expectedCash }) => {
        const name = posUnitId === ana.unit ? 'Ana' : posUnitId === ben.unit ? 'Ben' : posUnitId;
        return `${name} ${expectedCash}`;
      })
      .sort()
      .join(', ');
  const shown = async (tills: Till[], expected: string) => {
    for (const till of tills) {
      // A timeout is swallowed here so that the expect below fails instead and prints the drawers
      // as they really were.
      await until(async () => (await held(till)) === expected).catch(() => undefined);
      expect(await held(till)).toBe(expected);
    }
  };
  const spend = (own: Till['own'], amount: number) =>
    own.recordDeduction({ ...branch, sourceType: 'expense', label: 'Ice', paymentMethod: 'cash', amount });

  // Both tills have heard of the float, and open without a network. The phone pays for ice out of it meanwhile.
  await phone.own.cashDrawerService.setOpeningBalance(branch, 200);
  await spend(phone.own, 30);
  // 200 less the 30 for ice. Both tills must have this sum before they go offline, since each of
  // them builds on it below.
  await shown([ana, ben], 'next 170');
  ana.setOnline(false);
  ben.setOnline(false);
  await sell(ana);
  await sell(ben);
  await spend(phone.own, 20);
  // Each offline till took the 170 for its own and added its sale of 50. Neither has heard of the
  // other, or of the second 20 for ice.
  expect([await held(ana), await held(ben)]).toEqual(['Ana 220', 'Ben 220']);

  ana.setOnline(true);
  // Ana's till connects first and keeps the float: 200 - 30 - 20 + 50 = 200.
  await shown([ana, phone], 'Ana 200');
  ben.setOnline(true);
  // Ben's till drops the float it had also counted, which leaves his own sale of 50.
  await shown([ana, ben, phone], 'Ana 200, Ben 50');
  expect(await ben.own.cashDrawerService.whoHasFloat({ ...branch, posUnitId: ben.unit })).toBe('Ana');
  expect(await ana.own.cashDrawerService.whoHasFloat({ ...branch, posUnitId: ana.unit })).toBeUndefined();

  // It is handed over with the drawer that has it, and the cloud agrees with the cashier about the sum.
  const handOver = (till: Till, posUnitId: string, expectedCash: number, actualRemittance = expectedCash) =>
    till.own.submitRemittance({
      ...branch,
      posUnitId,
      idempotencyKey: randomUUID(),
      expectedCash,
      actualRemittance,
      overallReason: 'Counted twice',
      recipient: { destination: 'owner', recipientName: 'Nena', location: 'Store' },
      varianceItems:
        actualRemittance < expectedCash
          ? [{ type: 'unresolved_shortage', title: 'Missing', amount: expectedCash - actualRemittance }]
          : [],
    });
  // The new opening balance replaces the 200 and the movements stay: 150 - 50 for ice + 50 for
  // soap = 150.
  await phone.own.cashDrawerService.setOpeningBalance({ ...branch, posUnitId: ana.unit }, 150);
  await shown([ana], 'Ana 150, Ben 50');
  const statuses = () =>
    cloud.sql<{ status: string }>('select status from korvel_remittances order by created_at');
  await handOver(ana, ana.unit, 150);
  await handOver(ben, ben.unit, 50);
  await shown([ana, ben, phone], '');
  expect(await statuses()).toEqual(Array(2).fill({ status: 'pending_owner_approval' }));

  // Ben never saw the float that his till has taken over as well, and is no thief.
  await phone.own.cashDrawerService.setOpeningBalance(branch, 80);
  await shown([ana, ben], 'next 80');
  ben.setOnline(false);
  await sell(ana);
  // The phone must see Ana's 80 + 50 before Ben hands over, so that the float is already in her
  // drawer.
  await shown([phone], 'Ana 130');
  await sell(ben);
  // Ben's till expects 80 + 50 = 130 but he counts 50, so the 80 goes in as an unresolved
  // shortage.
  await handOver(ben, ben.unit, 130, 50);
  ben.setOnline(true);
  // Ben handed over offline, so the third remittance reaches the cloud only after he reconnects.
  await until(async () => (await statuses()).length === 3);
  expect((await statuses()).at(-1)).toEqual({ status: 'needs_review' });
  // Once Ben's remittance is in, Ana's drawer goes from 130 to 50, her own sale without the float.
  await shown([ana], 'Ana 50');
  await handOver(ana, ana.unit, 50);
  await shown([ana, ben, phone], '');

  // The phone knows of no open till: it means the one that is, also where that is heard of later.
  ana.setOnline(false);
  await sell(ana);
  await phone.own.cashDrawerService.setOpeningBalance(branch, 300);
  ana.setOnline(true);
  // The 300 was set without a unit while Ana's till was open unheard of, and it joins her 50.
  await shown([ana, phone], 'Ana 350');
  await business.end();
});

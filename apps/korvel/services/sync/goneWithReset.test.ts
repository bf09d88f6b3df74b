/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { randomUUID } from 'node:crypto';
import { branchResetEpochKey } from '@/apps/korvel/offline/sync/branchEpochs';
import { atWrongTime } from '@/apps/korvel/testing/clock';
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

/**
 * The modules are required when load is called, not when the test file is read. Spreading them
 * copies the references, so goneWithResets here is the same object that the code under test uses.
 */
const load = () => ({
  ...(require('@/apps/korvel/offline/sales/salesLedger') as typeof import('@/apps/korvel/offline/sales/salesLedger')),
  ...(require('@/apps/korvel/services/customers/creditService') as typeof import('@/apps/korvel/services/customers/creditService')),
  ...(require('@/apps/korvel/services/orders/changeOrder') as typeof import('@/apps/korvel/services/orders/changeOrder')),
  ...(require('@/apps/korvel/services/sales/settlement') as typeof import('@/apps/korvel/services/sales/settlement')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
  ...(require('@/apps/korvel/services/settings/voidPinService') as typeof import('@/apps/korvel/services/settings/voidPinService')),
  ...(require('@/apps/korvel/offline/sync/syncCursors') as typeof import('@/apps/korvel/offline/sync/syncCursors')),
  ...(require('./syncStores') as typeof import('./syncStores')),
});

test('a till that sold on after a reset keeps a list of what goes with it, also after a restart', async () => {
  const { cloud, session, openTill, end } = await openTestBusiness({ load, vertical: 'cafe' });
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const till = await openTill();
  await till.own.enterWorkplace(session);
  const { customerId } = await till.own.creditService.openAccount({ ...branch, customerName: 'Nena' });
  // The account has to be in the cloud before the network goes, or it would be among the waiting
  // records itself.
  await until(async () => (await cloud.sql('select from korvel_credit_accounts')).length === 1);
  await until(() => till.own.wasPulled('employees', session));
  till.setOnline(false);
  await till.own.setVoidPin('1234');
  // Each sale gets a fresh key, which also serves as its product id, so no two sales count as the
  // same one. With a customer the whole total is paid as utang, otherwise in cash.
  const sell = (total: number, customer?: object) => {
    const key = randomUUID();
    return till.own.settleLocal({
      ...branch,
      ...customer,
      sessionContext: session,
      idempotencyKey: key,
      items: [{ name: 'Rice', price: total, qty: 1, catalogItemId: key, productId: key }],
      payments: [{ method: customer ? 'utang' : 'cash', amount: total }],
      subtotal: total,
      discountTotal: 0,
      taxTotal: 0,
      total,
      tenderContext: { settlementKey: key, online: false, receiptPrefix: 'OR' },
    });
  };
  // Rung up first but dated an hour back, so this sale must come last in a list that runs from the
  // newest to the oldest.
  await atWrongTime(-60 * 60_000, () => sell(10));
  await sell(30);
  const { update } = till.own.goneWithResets;
  // Sells once more right after the first list is saved, so that list is no longer complete and
  // has to be made again. The original update is put back first; otherwise every new pass would
  // add another sale and never finish.
  till.own.goneWithResets.update = async (change) => {
    till.own.goneWithResets.update = update;
    const list = await update(change);
    await sell(50);
    return list;
  };
  await sell(40, { customerId, customerName: 'Nena', creditDueDate: '2099-01-01' });
  const line = {
    id: randomUUID(),
    productId: 'lomi',
    catalogItemId: 'lomi',
    name: 'Lomi',
    station: 'kitchen',
  };
  await till.own.openOrder({ ...branch, kind: 'bill', vertical: 'cafe', number: 'ORD-1' }, () => ({
    lines: [{ ...line, quantity: 1, unitPrice: 100 }],
    changes: [{ set: { customerName: 'Ana', tableLabel: '7' } }],
  }));
  // With the customer gone from the cloud, Nena's name in the list has to come from the sale
  // itself.
  await cloud.sql('delete from korvel_customers');
  await cloud.sql(
    `insert into korvel.branch_reset_epochs values ('${branch.businessId}', '${branch.branchId}', 1)`,
  );
  till.setOnline(true);
  // The stored epoch is the sign that the till has taken the reset in; only then is its ledger
  // expected to be empty.
  await until(async () => branchResetEpochKey(branch.businessId, branch.branchId) in till.stored());
  expect(await till.own.salesLedger.count(branch)).toBe(0);
  // The reset leaves the Owner PIN alone, and so the other devices still have to hear of it.
  await until(async () => (await cloud.sql('select from korvel_branch_pins')).length === 1);
  // Opening the next till from this one shows that the list was stored and not just held in
  // memory.
  till.die();

  const [list] = await (await openTill(till)).own.goneWithResets.load();
  const said = list?.events.map(({ title, description }) => `${title}: ${description}`).join('\n');
  // The sale of 50, made during the first pass, leads, and the open order shows 1 × 100. The
  // (.*\n)+ takes the rest of the line for 30 and whatever else lies before the sale of 10.
  expect(said).toMatch(
    /^Sale: ₱50.00 .*\nOpen order: ₱100.00 · ORD-1 · Ana · 7\nSale: ₱40.00 .* · Nena\nSale: ₱30.00 (.*\n)+Sale: ₱10.00 /,
  );
  await end();
});

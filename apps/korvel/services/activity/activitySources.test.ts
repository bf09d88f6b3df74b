/*
 * Runs the real services once as the owner of a shop and checks what the feed tells of it. One
 * long test builds up its records step by step, and later expectations count on the earlier steps,
 * so their order matters. First it compares the words under each tab, then how stock and sales are
 * told, and last whether the counted figures agree with the listed entries.
 */
import { customerEvents } from '@/apps/korvel/offline/customers/customerBook';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { securityAuditService } from '@/apps/korvel/services/audit/securityAuditService';
import { createProduct, updateProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { saleOf } from '@/cloud/testing/sales';
import { pageActivities } from './activityFeed';
import { ACTIVITY_TABS, countActivities } from './activityTabs';

const branch = { businessId: 'shop', branchId: 'main' };

test('an owner reads who changed a price, let somebody owe more, wrote down utang, ordered, and tried to get in', async () => {
  // Comes before the writes: the first name given here is the one that ends the expected lines,
  // and the owner's role decides which sources may be read.
  await enterWorkplace({ userId: 'nena', firstName: 'Nena', ...branch, role: 'owner' });
  const rice = await createProduct({
    ...branch,
    name: 'Rice',
    unit: 'kg',
    sellingPrice: 50,
    categoryId: 'goods',
  } as Parameters<typeof createProduct>[0]);
  await updateProduct(branch, rice.id, { sellingPrice: 55, updatedBy: 'nena' });
  const account = await creditService.openAccount({
    ...branch,
    customerName: 'Ben Cruz',
    customerPhone: '09171234567',
  });
  // The account was opened without a limit of its own, and the feed tells of ₱500.00 at its
  // opening, so this change reads ₱500.00 → ₱2,000.00.
  await creditService.updateLimit(account.id, 2000);
  await creditService.charge(account.id, 300, 'Rice', 'nena');
  await creditService.recordPayment(account.id, 100, 'nena');
  // The order below names its supplier by id only; this record gives the name that its line is
  // expected to show. Two at ₱40.00 make its ₱80.00.
  await suppliers.save([
    { ...branch, id: 'tomas', name: 'Mang Tomas', updatedAt: '' } as Parameters<
      typeof suppliers.save
    >[0][number],
  ]);
  await purchaseOrderService.createDraft({
    ...branch,
    supplierId: 'tomas',
    items: [{ productId: rice.id, productName: 'Rice', orderedQty: 2, unitCost: 40 }],
  } as unknown as Parameters<typeof purchaseOrderService.createDraft>[0]);
  await loginActivityService.record({
    email: 'somebody@else.ph',
    status: 'failed',
    message: 'Wrong password',
  });
  // No person is passed, yet the line expected under security names the owner who entered above.
  await securityAuditService.record('void_pin_set', branch);

  // Sorted by text, not by time, since several of these writes may fall within the same
  // millisecond. A key without a tab would leave categories undefined and so read all of them.
  const told = async (key: string) => {
    const categories = ACTIVITY_TABS.find((tab) => tab.key === key)?.categories;
    const { events } = await pageActivities(branch, { categories });
    return events.map(({ title, description }) => `${title}: ${description}`).sort();
  };
  // Opening the account also added the customer, which is why seven lines come from six calls. The
  // two lines of the product return under the data tab: an entry may stand under more than one.
  expect(await told('master')).toEqual([
    'Customer Added: Ben Cruz · Nena',
    'Product Added: Rice · ₱50.00 · Nena',
    'Product Edited: Rice · Selling price: ₱50.00 → ₱55.00 · Nena',
    'Utang Added: Ben Cruz · ₱300.00 · Rice · Nena',
    'Utang Limit Changed: Ben Cruz · ₱500.00 → ₱2,000.00 · Nena',
    'Utang Opened: Ben Cruz · ₱500.00 · Nena',
    'Utang Paid: Ben Cruz · ₱100.00 · Cash · Nena',
  ]);
  expect(await told('data')).toEqual([
    expect.stringMatching(/^Product Added/),
    expect.stringMatching(/^Product Edited/),
    expect.stringMatching(/^Purchase order created: PO\S+ · Mang Tomas · ₱80.00 · Nena$/),
  ]);
  expect(await told('security')).toEqual([
    'Login failed: somebody@else.ph · Wrong password',
    'Owner PIN Changed: Nena',
  ]);
  // The first cash of the day has opened the drawer.
  expect(await told('sales')).toEqual([expect.stringMatching(/^Cashbox session opened/)]);
  // Rice that was sold before it was counted is made good with its first delivery: nobody did that.
  for (const [type, quantityDelta] of [
    ['sale', -3],
    ['purchase', 10],
  ] as const) {
    await recordStock([{ ...branch, productId: rice.id, type, quantityDelta }]);
  }
  expect(await told('stock')).toEqual(['Stock Received: Rice · +10 kg']);
  // A purchase with a negative quantity takes a delivery back, and is told as undone instead of
  // received.
  await recordStock([{ ...branch, productId: rice.id, type: 'purchase', quantityDelta: -4 }]);
  expect(await told('stock')).toContain('Undone: Rice · -4 kg');
  // The figures above a list count what stands in it, also a sale that was voided.
  const sold = saleOf({ business: 'shop', branch: 'main' } as Parameters<typeof saleOf>[0], 50);
  const voided = { ...sold, id: 'voided', status: 'voided' };
  const deposit = { id: 'deposit', isDeposit: true, amount: -50 };
  // The total is 0 because a deposit of ₱50.00 was taken off as a negative charge; the description
  // has to tell of that sum as paid before.
  const fetched = { ...sold, id: 'fetched', total: 0, payments: [], additionalCharges: [deposit] };
  await salesLedger.save([sold, voided, fetched] as unknown as SaleTransaction[]);
  // Of the whole business, and listed in each of its branches.
  const joined = { id: 'joined', businessId: 'shop', customerId: account.customerId, updatedAt: '' };
  await customerEvents.save([
    { ...joined, type: 'registered_online', title: 'Registered Online', createdAt: new Date().toISOString() },
  ]);
  // The limit must exceed all that was recorded above: a list cut short would hold fewer entries
  // than the counts below.
  const { events } = await pageActivities(branch, { limit: 100 });
  expect(
    events
      .filter(({ type }) => type === 'sale')
      .map(({ title }) => title)
      .sort(),
  ).toEqual(['Sale', 'Sale', 'Sale · voided']);
  expect(events.find(({ sourceId }) => sourceId === 'fetched')?.description).toMatch(/^₱50.00 paid before/);
  // Bounds far apart take in whatever the test wrote, so each counted category must equal the
  // number of its listed entries, the voided sale and the customer event without a branch
  // included.
  const counts = await countActivities(branch, { from: '2020-01-01', until: '2099-12-31' });
  for (const [category, count] of Object.entries(counts)) {
    expect([category, count]).toEqual([
      category,
      events.filter((event) => event.category === category).length,
    ]);
  }
});

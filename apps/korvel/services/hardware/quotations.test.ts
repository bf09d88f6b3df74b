/*
 * Follows hardware quotations through their whole life against the real services: quoting,
 * revising, paying, handing out, returning, voiding and cancelling. Most cases start from quote(),
 * which stores the same quotation of 7,694.60, and then change it through the helper pay and the
 * quotation functions. Results are read back from the stored order, and also from stock, debts,
 * loyalty points, reports, statements and printed papers, since one change must show in all of
 * these alike. Where customers or reports add up over several cases, a figure is taken first and
 * only the difference is checked.
 */
import { levelsOf, recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { DraftPayment, PosProduct } from '@/apps/korvel/offline/pos/types';
import { owedBy } from '@/apps/korvel/services/customers/customerDebts';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { payPart } from '@/apps/korvel/services/orders/bills/payPart';
import { returnOrdered } from '@/apps/korvel/services/orders/returnOrdered';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import { findCustomerRecords } from '@/apps/korvel/services/reports/statements/customerRecords';
import { voidTransaction } from '@/apps/korvel/services/sales/saleChanges';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { setClock } from '@/apps/korvel/testing/clock';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import {
  documentSaleOfOrder,
  openReleaseDocument,
  openSaleDocument,
  saleDocumentsFor,
} from './orderDocuments';
import {
  cancelHardwareQuotation,
  createHardwareQuotation,
  findHardwareQuotation,
  fulfillHardwareQuotation,
  hardwareQuotationStatusCounts,
  pageHardwareQuotations,
  reviseHardwareQuotation,
  UNPAID,
} from './quotations';

const branch = { businessId: 'shop', branchId: 'main' };
const rib: PosProduct = {
  id: 'rib',
  productId: 'rib',
  name: 'Rib-type',
  unit: 'm',
  status: 'available',
  price: 285.5,
  tracksMeters: true,
};

/** Seven sheets of 3.6 m, with 500 for bringing them. */
async function quote() {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });
  await recordStock([
    {
      ...branch,
      productId: 'rib',
      type: 'initial_stock',
      quantityDelta: 100,
      meterDelta: 100,
      sourceId: 'a',
    },
  ]);
  // The cart is filled as the counter would do it: the product first, then length and number of
  // sheets on the line that this made. The line's id is kept as key, because releases and returns
  // name their quantities by it.
  const cart = createPosCart(branch.businessId);
  cart.addProduct(rib);
  const [line] = cart.view().cart;
  const key = line?.cartLineId ?? '';
  if (line?.roofing) cart.setRoofingPricing(key, { ...line.roofing, lengthMeters: 3.6 }, 7);
  cart.setServing({ additionalCharges: [{ id: 'delivery-fee', label: 'Delivery fee', amount: 500 }] });
  // The id in the terms becomes the order's id, which is why ref can be built from it without an
  // answer from the service.
  const terms = { id: newUuid(), depositAmount: 3000 };
  // The goods are in the cart already, so it is the missing customer that is refused. Nothing is
  // stored by this, and the same terms serve again below.
  await expect(createHardwareQuotation(branch, cart, terms)).rejects.toThrow('Choose a customer');
  const pedro = { id: 'pedro', customerName: 'Engr. Pedro Lim', phone: '0917 888 9999' };
  // The function runs many times in this suite, and Pedro is made only if he is not there yet.
  if (!(await customerService.getCustomer(pedro.id))) {
    await customerService.createCustomer({ ...branch, ...pedro });
  }
  cart.setCustomer(pedro);
  await createHardwareQuotation(branch, cart, terms);
  const ref = { ...branch, orderId: terms.id };
  // Reads the quotation anew on each call, so a test sees what was stored and not an old copy.
  const found = async () => {
    const quotation = await findHardwareQuotation(ref);
    if (!quotation) throw new Error('It was stored.');
    return quotation;
  };
  return { cart, terms, ref, key, found };
}

const stock = async () => (await levelsOf(branch, [{ productId: 'rib' }]))[0]?.quantity;
/**
 * Pays one share of an order, in cash unless the tender says otherwise. The key is made of amount,
 * order and method, so the payments within one test must differ in one of these: 4,694.60 is paid
 * once in cash and once by GCash.
 */
const pay = (orderId: string, amount: number, tender: Partial<DraftPayment> = {}) =>
  payPart(
    { ...branch, orderId },
    {
      share: amount,
      key: `${amount} of ${orderId} by ${tender.method ?? 'cash'}`,
      payment: { payments: [{ method: 'cash', amount, ...tender }], tendered: amount },
    },
    { ...branch, businessVertical: 'hardware' },
  );

test('a roof is quoted, paid ahead, fetched in parts, and some of it brought back', async () => {
  const { ref, key, found } = await quote();
  // 285.50 × 3.6 × 7, and the fee.
  expect(await found()).toMatchObject({
    status: 'draft',
    total: 7694.6,
    depositAmount: 3000,
    customerPhone: '0917 888 9999',
  });
  // An offer leaves the stock alone; only a release takes from it.
  expect(await stock()).toBe(100);
  const { payments } = await pay(ref.orderId, 3000);
  expect(payments).toHaveLength(1);
  // Lists what is owed on each quotation that the unpaid filter lets through.
  const unpaid = async () =>
    (await pageHardwareQuotations({ ...branch, status: UNPAID })).records.map(({ owed }) => owed);
  // With 3,000 paid and nothing handed out, the customer owes nothing, so the filter leaves the
  // quotation out.
  expect([await unpaid(), (await found()).owed]).toEqual([[], 0]);
  const take = (quantity: number) =>
    fulfillHardwareQuotation(ref, { claimedBy: 'Ben', quantities: { [key]: quantity } });
  expect((await take(3)).status).toBe('partially_fulfilled');
  expect(await hardwareQuotationStatusCounts(branch)).toMatchObject({ draft: 0, partially_fulfilled: 1 });
  // Three of seven sheets, with their part of the fee, less what was paid ahead.
  expect(await unpaid()).toEqual([297.69]);
  // Four of the seven sheets are left, so five are too many.
  await expect(take(5)).rejects.toThrow('Only what is left');
  // Three sheets are with the customer, and a quotation can't be called off while any are.
  await expect(cancelHardwareQuotation(ref, 'Moved')).rejects.toThrow('Take them back first');
  const [release] = (await found()).releases;
  const { html } = await openReleaseDocument(ref, release?.id ?? '');
  expect(html).toContain('3 pcs × 3.6 m = 10.8 m');
  // The paper for a release is signed for goods and shows no money.
  expect(html).not.toContain('₱');
  await take(4);
  // Seven sheets of 3.6 m are 25.2 m, and 100 − 25.2 = 74.8.
  expect([(await found()).status, await stock()]).toEqual(['fulfilled', 74.8]);
  // All has left now, so the whole fee counts: 7,694.60 − 3,000.
  expect(await unpaid()).toEqual([4694.6]);
  // The customer's debts must come to the same sum as the quotation.
  expect((await owedBy(branch, ['pedro'])).get('pedro')?.total).toBe(4694.6);
  await returnOrdered(ref, {
    id: newUuid(),
    quantities: { [key]: 1 },
    reason: 'One too many',
    approval: approvedBy('Nena'),
    restock: true,
  });
  // The sheet was restocked, which gives back its 3.6 m.
  expect(await stock()).toBe(78.4);
  // Less 1,027.80 for the sheet.
  expect(await found()).toMatchObject({ balanceDue: 3666.8, amountPaid: 3000, returnedWorth: 1027.8 });
  // The goods stand at 1,027.80 × 7 = 7,194.60 and the fee at 500. Less the returned sheet that
  // makes 6,666.80, and less the 3,000 paid, 3,666.80.
  const contract = await openSaleDocument(await documentSaleOfOrder(ref), 'sales');
  for (const amount of ['7,194.60', '500.00', '−₱1,027.80', '6,666.80', '−₱3,000.00', '3,666.80']) {
    expect(contract).toContain(amount);
  }
  // The statement of what is owed takes a check for money once it has cleared.
  const check = { bank: 'BDO', date: '2099-12-31', status: 'pending' } as const;
  // The check is still pending, so its 600 must not lower the balance of 3,666.80 on the statement
  // below.
  await pay(ref.orderId, 600, { method: 'check', referenceNumber: '1', check });
  const pedro = { id: 'pedro', customerName: 'Engr. Pedro Lim' };
  const statement = await findCustomerRecords(branch, pedro, {
    documentType: 'billing',
    parts: ['advance'],
    statuses: ['partial'],
  });
  expect(statement.input.advanceOrders).toMatchObject([
    { total: 6666.8, paidAmount: 3000, balanceDue: 3666.8 },
  ]);
});

test('a quotation is an offer again once the money for it was voided, and on no statement', async () => {
  const { ref } = await quote();
  const customer = { id: 'pedro', customerName: 'Engr. Pedro Lim' };
  const parts = ['advance' as const];
  const statuses = ['unpaid' as const, 'partial' as const];
  const listed = async () =>
    (await findCustomerRecords(branch, customer, { documentType: 'statement', parts, statuses })).count;
  // Other cases may have left quotations for the same customer, so only the change in the count is
  // checked.
  const before = await listed();
  // The id that pay returns is that of the sale, which is what voidTransaction takes.
  const { id } = await pay(ref.orderId, 3000);
  expect(await listed()).toBe(before + 1);
  await voidTransaction('shop', id, { reason: 'Another job', approval: approvedBy('Ana') });
  expect(await listed()).toBe(before);
});

test('the papers of a quotation name the day on which it was paid, and not that on which it was made', async () => {
  // At 02:00 UTC it is 10:00 in the Philippines, so the date is the same in both.
  setClock('2026-12-23T02:00:00Z');
  const { ref } = await quote();
  setClock('2026-12-31T02:00:00Z');
  await pay(ref.orderId, 3000);
  // The date of payment comes from the sale, the other one from the order.
  const receipt = await openSaleDocument(await documentSaleOfOrder(ref), 'customer');
  expect(receipt).toContain('Paid, December 31, 2026 · Cash');
  expect(receipt).toContain('December 23, 2026');
});

// The same sheet comes back at three moments. The customer pays 3,000 + 3,666.80 = 6,666.80, or
// 7,000, or the full 7,694.60, but keeps goods and fee for 6,666.80 each time. The points must be
// the same in all three, also where more was paid than that.
test.each([
  ['before the rest is paid', [3000], [3666.8]],
  ['in place of the rest', [7000], []],
  ['when all was paid', [3000, 4694.6], []],
])('a customer has the points of what they keep: a sheet comes back %s', async (_, before, after) => {
  const { ref, key } = await quote();
  // Points add up over the cases, so the balance from before is subtracted at the end.
  const has = async () => (await loyaltyService.getBalanceMap('shop', ['pedro'])).get('pedro') ?? 0;
  const had = await has();
  for (const amount of before) await pay(ref.orderId, amount);
  await fulfillHardwareQuotation(ref, { claimedBy: 'Ben' });
  const goods = {
    id: newUuid(),
    quantities: { [key]: 1 },
    reason: 'One too many',
    restock: true,
    approval: approvedBy('Nena'),
  };
  await returnOrdered(ref, goods);
  for (const amount of after) await pay(ref.orderId, amount);
  // 6,666.80 of 7,694.60.
  expect((await has()) - had).toBe(66);
});

test('money that was entered wrongly is owed again, also when all of the goods are gone', async () => {
  const { ref, found } = await quote();
  const has = async () => (await loyaltyService.getBalanceMap('shop', ['pedro'])).get('pedro') ?? 0;
  const had = await has();
  // Without quantities, everything that is left goes out.
  await fulfillHardwareQuotation(ref, { claimedBy: 'Ben' });
  await pay(ref.orderId, 3000);
  const rest = await pay(ref.orderId, 4694.6);
  await voidTransaction('shop', rest.id, {
    reason: 'It was GCash',
    approval: approvedBy('Ana'),
  });
  // Voiding the second payment opens the quotation again, though no goods are left to hand out.
  expect(await found()).toMatchObject({ balanceDue: 4694.6, isOpen: true });
  // The 3,000 that still stand bring no points yet; they come once the whole is paid.
  expect((await has()) - had).toBe(0);
  await pay(ref.orderId, 4694.6, { method: 'gcash', referenceNumber: '12' });
  expect(await found()).toMatchObject({ balanceDue: 0, isOpen: false });
  // 7,694.60 is paid in full, which gives 76 points.
  expect((await has()) - had).toBe(76);
});

// Each row holds the payment that is voided and the one that stands, the sheets that come back,
// and what is then left to pay. In the second row 7,694.60 − 1,027.80 = 6,666.80 is kept, and less
// 4,694.60 that leaves 1,972.20. In the others only the fee of 500 remains, which the standing
// payment covers.
test.each([
  ['all of it comes back after a payment was voided', [3000, 4694.6], 7, 0],
  ['a sheet comes back after a payment was voided', [3000, 4694.6], 1, 1972.2],
  ['all of it comes back before more than that was paid', [1, 500], 7, 0],
])(
  'of a roof whose cost nobody knows, the fee alone is earned: %s',
  async (_, [wrong = 0, right = 0], sheets, rest) => {
    const { ref, key, found } = await quote();
    const today = { from: philippineBusinessDate(), until: philippineBusinessDate() };
    const report = async () => (await computeLiveReports(branch, today)).sales;
    const before = await report();
    await fulfillHardwareQuotation(ref, { claimedBy: 'Ben' });
    const { id } = await pay(ref.orderId, wrong);
    await pay(ref.orderId, right);
    await voidTransaction('shop', id, { reason: 'Another job', approval: approvedBy('Ana') });
    await returnOrdered(ref, {
      id: newUuid(),
      quantities: { [key]: sheets },
      reason: 'Too short',
      restock: true,
      approval: approvedBy('Nena'),
    });
    if (rest > 0) await pay(ref.orderId, rest);
    expect((await found()).balanceDue).toBe(0);
    const { ahead, costedSales } = await report();
    // Nothing may stay behind as money ahead of goods, whichever payment was voided.
    expect(ahead - before.ahead).toBeCloseTo(0);
    // The sheets have no known cost, so they stay out of costedSales even where six are kept; the
    // fee of 500 is all that is added.
    expect(costedSales - before.costedSales).toBeCloseTo(500);
  },
);

test('a quotation changes until something has left, and gives back no more than was paid when it is called off', async () => {
  const { cart, terms, ref, found } = await quote();
  const { roofing, cartLineId = '' } = cart.view().cart[0] ?? {};
  // The discount makes the metre 280, so the total is 280 × 3.6 × 7 + 500 = 7,556.
  if (roofing) cart.setRoofingPricing(cartLineId, { ...roofing, discountPerMeter: 5.5 }, 7);
  await reviseHardwareQuotation(branch, cart, terms);
  expect((await found()).total).toBe(7556);
  await pay(ref.orderId, 3000);
  // The changed line stands in the place of the first.
  const key = (await found()).lines.find(({ status }) => status !== 'cancelled')?.id ?? '';
  await fulfillHardwareQuotation(ref, { claimedBy: 'Ben', quantities: { [key]: 2 } });
  // Two sheets have left, which closes the quotation to changes.
  await expect(reviseHardwareQuotation(branch, cart, terms)).rejects.toThrow('cannot be edited');
  // Both sheets come back, so the customer holds nothing and the cancellation below goes through.
  await returnOrdered(ref, {
    id: newUuid(),
    quantities: { [key]: 2 },
    reason: 'Wrong colour',
    approval: approvedBy('Nena'),
    restock: true,
  });
  await cancelHardwareQuotation(ref, 'Wrong colour');
  // The 3,000 paid ahead is now money to give back.
  expect(await found()).toMatchObject({ status: 'cancelled', isOpen: false, overpaid: 3000 });
  expect(
    (await pageHardwareQuotations({ ...branch, search: 'pedro', status: 'cancelled' })).records,
  ).toHaveLength(1);
  expect((await pageHardwareQuotations({ ...branch, status: 'draft' })).records).toEqual([]);
});

test('what the counter changes while the owner has the quotation open stays, and so does what the owner changes', async () => {
  const { terms, key, found } = await quote();
  const opened = async () => {
    const cart = createPosCart(branch.businessId);
    cart.resumeAdvanceOrder(await found());
    return cart;
  };
  // Both carts start from the same stored quotation, with seven sheets and a deposit of 3,000.
  const [owner, counter] = [await opened(), await opened()];
  const { roofing } = counter.view().cart[0] ?? {};
  if (roofing) counter.setRoofingPricing(key, roofing, 8);
  counter.addProduct({ ...rib, id: 'nail', productId: 'nail', name: 'Nail', price: 5, tracksMeters: false });
  await reviseHardwareQuotation(branch, counter, { ...terms, depositAmount: 4000 });
  owner.setServing({ projectName: 'Villa' });
  // The owner's terms still say 3,000, the deposit as it was when the cart was opened. That counts
  // as no change, so the counter's 4,000 stays.
  await reviseHardwareQuotation(branch, owner, terms);
  const { lines, ...quotation } = await found();
  // Eight sheets are 8,222.40; with a nail at 5 and the fee of 500 that makes 8,727.40.
  expect(quotation).toMatchObject({ projectName: 'Villa', depositAmount: 4000, total: 8727.4 });
  expect(lines.flatMap(({ status, quantity }) => (status === 'cancelled' ? [] : quantity))).toEqual([8, 1]);
  // Their own change holds where both changed the same.
  if (roofing) owner.setRoofingPricing(key, roofing, 6);
  // The counter made it eight sheets and the owner six. The later save wins for this line, and the
  // nail stays: 6,166.80 + 5 + 500 = 6,671.80.
  await reviseHardwareQuotation(branch, owner, terms);
  expect((await found()).total).toBe(6671.8);
});

test.each([
  ['the owner', 'owner', false, true],
  ['a till that the owner has left to the counter', 'owner', true, false],
  ['a cashier', 'cashier', false, false],
] as const)('the copy with the costs opens for %s: %#', async (_, role, active, isOpened) => {
  const { ref } = await quote();
  await enterWorkplace({ userId: 'ana', ...branch, role });
  const view = await cashierViewModeService.load();
  // Only the active flag is replaced, so the rest of the view is as it was loaded.
  const load = jest.spyOn(cashierViewModeService, 'load').mockResolvedValue({ ...view, active });
  const sale = await documentSaleOfOrder(ref);
  const offered = (await saleDocumentsFor(sale)).map(({ kind }) => kind);
  // The cutting list is offered to everyone here, which shows that only the copy with the costs is
  // held back.
  expect([offered.includes('owner'), offered.includes('cutting')]).toEqual([isOpened, true]);
  // A refusal becomes false, so opening can be compared with what was offered.
  const opened = openSaleDocument(sale, 'owner').then(
    () => true,
    () => false,
  );
  expect(await opened).toBe(isOpened);
  load.mockRestore();
});

import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { DraftPayment } from '@/apps/korvel/offline/pos/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { createPaymentIntent, updatePaymentIntent } from '@/apps/korvel/services/sales/paymentIntents';
import { issueRefund, voidTransaction } from '@/apps/korvel/services/sales/saleChanges';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { localOperationalResetService } from '@/apps/korvel/services/sync/localOperationalResetService';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { findSaleByReference, pageSales, summaryOfDay, uncollectedOf } from './saleLists';
import { checkSettlement, type SettlementRequest, settleLocal } from './settlement';

const branch = { businessId: 'shop', branchId: 'main' };
const session: KorvelSession = { userId: 'ana', ...branch, role: 'cashier' };

beforeEach(() => enterWorkplace(session));

type Line = [name: string, price: number, qty: number];
let keys = 0;

function sale(lines: Line[], change: Partial<SettlementRequest> = {}): SettlementRequest {
  const subtotal = Math.round(lines.reduce((sum, [, price, qty]) => sum + price * qty, 0) * 100) / 100;
  const total = subtotal - (change.discountTotal ?? 0);
  keys += 1;
  return {
    ...branch,
    sessionContext: session,
    branchName: 'Main',
    items: lines.map(([name, price, qty]) => ({ name, price, qty, catalogItemId: name, productId: name })),
    payments: [{ method: 'cash', amount: total }],
    subtotal,
    discountTotal: 0,
    taxTotal: 0,
    total,
    idempotencyKey: `settle:${keys}`,
    tenderContext: { settlementKey: `settle:${keys}`, online: false, receiptPrefix: 'or-' },
    ...change,
  };
}

const pay = (...payments: DraftPayment[]) => ({ payments });

test('a sale is stored once under one number, however often it is sent and however many are settled at once', async () => {
  const request = sale([['rice', 52.5, 2]]);
  const alongside = jest.fn();
  await setAssignedPosCashier({ employeeId: 'liza', name: 'Liza' });
  const both = await Promise.all([
    settleLocal(request, alongside),
    settleLocal(request, alongside),
    settleLocal(sale([['soap', 30, 1]])),
  ]);
  const [first, second, other] = both.map(({ transaction }) => transaction);
  expect(second?.id).toBe(first?.id);
  expect(first?.cashierName).toBe('Liza');
  expect([first, second].filter((settled) => settled?.replayed)).toHaveLength(1);
  expect(alongside).toHaveBeenCalledTimes(1);
  const today = philippineBusinessDate().replaceAll('-', '');
  expect(
    [first?.receiptNumber, other?.receiptNumber].map((number) => number?.replace(/-[0-9A-Z]{6}-/, ' ')),
  ).toEqual([`OR-${today} 0001`, `OR-${today} 0002`]);
  expect(await salesLedger.count(branch)).toBe(2);
});

test('what cannot be stored with its stock is not stored at all, and its number is given to the next', async () => {
  const noStock = async () => {
    throw new Error('The stock could not be written.');
  };
  await expect(settleLocal(sale([['rice', 50, 1]]), noStock)).rejects.toThrow('stock');
  expect(await salesLedger.count(branch)).toBe(0);
  const { transaction } = await settleLocal(sale([['rice', 50, 1]]));
  expect(transaction.receiptNumber).toMatch(/-0001$/);
});

test('numbers go on after a reset, and from the sales where the counter was restored to an older state', async () => {
  const { transaction } = await settleLocal(sale([['rice', 50, 1]]));
  await localOperationalResetService.purge(branch.businessId, branch.branchId);
  expect(await salesLedger.count(branch)).toBe(0);
  const next = await settleLocal(sale([['rice', 50, 1]]));
  expect(next.transaction.receiptNumber).toMatch(/-0002$/);
  const ahead = transaction.transactionNumber.replace(/\d{4}$/, '0041');
  await salesLedger.save([{ ...transaction, id: 'restored', transactionNumber: ahead }]);
  const after = await settleLocal(sale([['rice', 50, 1]]));
  expect(after.transaction.receiptNumber).toMatch(/-0042$/);
});

test.each<[string, Partial<SettlementRequest>, string]>([
  ['GCash without a reference', pay({ method: 'gcash', amount: 100 }), 'requires its own reference'],
  ['utang of nobody', pay({ method: 'utang', amount: 100 }), 'requires an attached customer'],
  [
    'utang that was due yesterday',
    { ...pay({ method: 'utang', amount: 100 }), customerId: 'nena', creditDueDate: '2026-01-01' },
    'due date of today or later',
  ],
  [
    'too little money',
    pay({ method: 'cash', amount: 99.95 }),
    '99.95 does not match transaction total 100.00',
  ],
  ['another total', { total: 90 }, 'total mismatch'],
])('refuses %s before anything is stored', async (_, change, message) => {
  expect(() => checkSettlement(sale([['rice', 50, 2]], change))).toThrow(message);
});

test('a card is taken only with a confirmation of its bank', async () => {
  const card = pay({ method: 'card', amount: 100 });
  const request = sale([['rice', 100, 1]], card);
  await expect(settleLocal(request)).rejects.toThrow('card payment requires a connection');
  const online = { ...request, tenderContext: { ...request.tenderContext, online: true } };
  await expect(settleLocal(online)).rejects.toThrow('must be confirmed');
  const intent = await createPaymentIntent({
    ...branch,
    idempotencyKey: `${request.idempotencyKey}:tender:0:card:100.00`,
    method: 'card',
    amount: 100,
    online: true,
  });
  await updatePaymentIntent(branch.businessId, intent.id, 'confirmed');
  const { transaction } = await settleLocal(online);
  expect(transaction.payments).toMatchObject([{ intentId: intent.id, status: 'confirmed' }]);
});

test('any chain of refunds pays back what was paid, through the tenders that paid it', async () => {
  const { transaction } = await settleLocal(
    sale(
      [
        ['rice', 50, 2],
        ['fish', 320, 0.625],
      ],
      {
        discountTotal: 30,
        ...pay({ method: 'cash', amount: 150 }, { method: 'gcash', amount: 120, referenceNumber: '77' }),
      },
    ),
  );
  const [rice, fish] = transaction.items;
  const refund = (key: string, ...lines: Array<[id: string | undefined, quantity: number]>) =>
    issueRefund(branch.businessId, {
      transactionId: transaction.id,
      idempotencyKey: key,
      reason: 'Damaged',
      approval: approvedBy('Nena'),
      lines: lines.map(([id = '', quantity]) => ({ transactionItemId: id, quantity, restock: true })),
    });
  const first = await refund('a', [rice?.id, 1], [fish?.id, 0.313]);
  expect((await refund('a', [rice?.id, 1])).refund).toEqual(first.refund);
  await expect(refund('b', [rice?.id, 2])).rejects.toThrow('rice only has 1 refundable quantity remaining.');
  const last = await refund('c', [rice?.id, 1], [fish?.id, 0.312]);
  expect(first.refund.amount + last.refund.amount).toBeCloseTo(270, 10);
  expect(last.transaction).toMatchObject({ status: 'refunded', refundedTotal: 270 });
  const paidBack = [first, last].flatMap(({ refund: { tenderAllocations } }) => tenderAllocations);
  const through = (method: string) =>
    paidBack.reduce((sum, tender) => (tender.method === method ? sum + tender.amount : sum), 0);
  expect([through('cash'), through('gcash')]).toEqual([150, 120]);
  await expect(refund('d', [rice?.id, 1])).rejects.toThrow('already fully refunded');
  expect(await summaryOfDay(branch)).toMatchObject({
    totalRevenue: 0,
    transactionCount: 1,
    byPaymentMethod: { cash: 0, gcash: 0 },
  });
});

test('the day counts what was collected; a voided sale counts for nothing', async () => {
  await settleLocal(
    sale([['rice', 500, 1]], {
      ...pay({ method: 'cash', amount: 300 }, { method: 'utang', amount: 200 }),
      customerId: 'nena',
      creditDueDate: '2999-12-31',
    }),
  );
  const { transaction } = await settleLocal(sale([['soap', 30, 1]]));
  const voiding = { reason: 'Wrong item', approval: approvedBy('Manager PIN') };
  await voidTransaction(branch.businessId, transaction.id, voiding);
  await expect(voidTransaction(branch.businessId, transaction.id, voiding)).rejects.toThrow('already voided');
  expect(await summaryOfDay(branch)).toEqual({
    sold: 500,
    totalRevenue: 500,
    transactionCount: 1,
    byPaymentMethod: { cash: 300 },
    serviceChargeTotal: 0,
  });
  const found = await findSaleByReference(branch, transaction.receiptNumber.toLowerCase());
  expect(found).toMatchObject({ status: 'voided', syncStatus: 'pending' });
  const page = await pageSales(branch, { paymentMethod: 'utang' });
  expect(page.records.map(({ total }) => total)).toEqual([500]);
});

test('what came back of goods that a check was to pay is not to come any more', async () => {
  const payment: DraftPayment = {
    method: 'check',
    amount: 100,
    referenceNumber: '7',
    check: { bank: 'BDO', date: '2999-12-31', status: 'pending' },
  };
  const { transaction } = await settleLocal(
    sale([['cement', 50, 2]], { ...pay(payment), customerId: 'nena', businessVertical: 'hardware' }),
  );
  const [cement] = transaction.items;
  const line = { transactionItemId: cement?.id ?? '', quantity: 1, restock: true };
  await issueRefund(branch.businessId, {
    transactionId: transaction.id,
    idempotencyKey: 'back',
    reason: 'Too much',
    approval: approvedBy('Nena'),
    lines: [line],
  });
  const day = await summaryOfDay(branch);
  expect([day.totalRevenue, day.byPaymentMethod.check, uncollectedOf(day)]).toEqual([50, undefined, 50]);
});

/*
 * Checks that quotations and receivables in their earlier form keep status, number and sums once
 * they are made into orders and read back by `quotationOf` and `receivableOf`. The cases share the
 * records below and spread their own fields over them.
 */
import { quotationOfBefore, receivableOfBefore } from './earlierPapers';
import { quotationOf } from './plenboQuotationRepository';
import { receivableOf } from './receivables/receivable';

const place = { businessId: 'b', branchId: 'm', createdAt: '2025-03-04T02:00:00.000Z', updatedAt: '' };
const discount = { value: 0 };
const pump = { id: 'pump', name: 'Pump', type: 'equipment', discount, sortOrder: 0 };
const part = {
  groupId: 'pump',
  lineType: 'custom',
  description: 'Seal',
  quantity: 3,
  discount,
  sortOrder: 0,
};
/**
 * 3 × 100 makes the subtotal of 300. Less 10 percent that is 270, and 12 percent tax on top gives
 * the 302.4 expected below.
 */
const quotation = {
  ...place,
  id: 'q',
  customerId: 'c',
  customerName: 'Ana',
  quotationDate: '2025-03-04',
  quotationNumber: 'QNL-Q-2025-0042',
  currentRevision: 1,
  taxMode: 'vat_exclusive',
  taxRate: 12,
  documentDiscount: { type: 'percent', value: 10 },
  terms: { paymentTerms: '30 days' },
  groups: [{ ...pump, lines: [{ ...part, id: 'seal', finalUnitPrice: 100 }] }],
};

test.each(['accepted', 'cancelled', 'sent'])('a quotation of before that was %s is so still', (status) => {
  const order = quotationOfBefore({ ...quotation, status });
  expect(order && quotationOf(order)).toMatchObject({
    status,
    quotationNumber: 'QNL-Q-2025-0042',
    customerName: 'Ana',
    terms: { paymentTerms: '30 days' },
    totals: { subtotal: 300, grandTotal: 302.4 },
  });
  // The debt for it comes as a record of its own.
  expect(order && receivableOf(order)).toBeUndefined();
});

/**
 * Payments are negative in the earlier ledger; as payments of an order they become positive.
 */
const paid = { id: 'p', entryType: 'payment', amount: -200, effectiveAt: '2025-03-10T02:00:00.000Z' };
const owed = {
  ...place,
  id: 'r',
  customerId: 'c',
  receivableNumber: 'AR-7',
  originalAmount: 500,
  dueDate: '2025-04-03',
};

// First 500 - 200 leaves 300, so the ledger explains everything. Then 500 - 200 leaves 300 against
// a known 120, so 180 has to come in as an adjustment. The cancelled one still says 500 but must
// owe 0.
test.each([
  ['with its payment', { remainingBalance: 300, status: 'partially_paid', ledger: [paid] }, 300],
  [
    'without those that the cloud had',
    { remainingBalance: 120, status: 'partially_paid', ledger: [paid] },
    120,
  ],
  ['and nothing once cancelled', { remainingBalance: 500, status: 'cancelled', ledger: [] }, 0],
])('what was owed before is owed still, %s', (_, known, remainingBalance) => {
  const order = receivableOfBefore({ ...owed, ...known });
  const receivable = order && receivableOf(order, '2025-05-03');
  expect(receivable).toMatchObject({
    status: known.status,
    remainingBalance,
    originalAmount: 500,
    receivableNumber: 'AR-7',
  });
  // The sum starts from zero, so the ledger read back has to hold the charge of 500 too, as well
  // as whatever brings it down to the balance.
  expect(receivable?.ledger.reduce((sum, { amount }) => sum + amount, 0)).toBe(remainingBalance);
});

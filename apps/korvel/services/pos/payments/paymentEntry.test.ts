import { newPaymentEntry, type PaymentEntry, type PaymentSituation, readPayment } from './paymentEntry';

const nena = { phone: '0917 555 0101', email: '' };

const ofCheck = (bank: string): Partial<PaymentEntry> => ({
  method: 'check',
  reference: '7',
  check: { bank, date: '2027-01-15' },
});

beforeEach(() => jest.useFakeTimers({ now: Date.parse('2026-12-23T20:00:00+08:00') }));
afterEach(() => jest.useRealTimers());

test.each<[string, Partial<PaymentEntry>, Partial<PaymentSituation>, unknown]>([
  [
    'exact cash, whatever was added meanwhile',
    {},
    { due: 130 },
    { payments: [{ method: 'cash', amount: 130 }], tendered: 130 },
  ],
  ['cash with change', { cash: '500' }, {}, { payments: [{ amount: 100 }], tendered: 500 }],
  ['a centavo short', { cash: '99.99' }, {}, 'The cash does not cover the amount due.'],
  ['GCash without its number', { method: 'gcash', reference: '  ' }, {}, 'Enter the reference number.'],
  [
    'GCash',
    { method: 'gcash', reference: ' 77 ' },
    {},
    { payments: [{ method: 'gcash', referenceNumber: '77' }] },
  ],
  ['a card', { method: 'card' }, {}, { payments: [{ method: 'card', amount: 100 }] }],
  ['a senior without a card', {}, { discount: { type: 'senior' } }, 'ID number required for this discount.'],
  ['a check of no bank', ofCheck(''), { withDatedChecks: true }, 'Enter the check bank.'],
  [
    'a check of nobody',
    ofCheck('BPI'),
    { withDatedChecks: true },
    'Attach the customer for dated check receivables.',
  ],
  ['an order that got smaller than its deposit', {}, { due: -20 }, expect.stringContaining('₱20.00 more')],
  ['utang of nobody', { method: 'utang' }, {}, 'Utang needs a customer.'],
  [
    'utang as on file',
    { method: 'utang' },
    { customer: nena },
    { utang: { phone: nena.phone, dueDate: '2027-01-22' } },
  ],
  [
    'utang with six digits',
    { method: 'utang', debtor: { phone: '12-34 56' } },
    { customer: nena },
    'A valid phone number is required for Utang reminders.',
  ],
  [
    'utang of somebody without a phone',
    { method: 'utang', debtor: { hasNoPhone: true } },
    { customer: {} },
    { utang: {} },
  ],
  [
    'utang of somebody who owed without a phone before',
    { method: 'utang' },
    { customer: {}, standing: { isKnown: true, balance: 0, creditLimit: 100 } },
    { utang: { phone: undefined } },
  ],
  [
    'utang of somebody who was put on file at the till, without a phone',
    { method: 'utang', debtor: { wasAsked: true } },
    { customer: {}, standing: { isKnown: false, balance: 0, creditLimit: 500 } },
    { utang: { phone: undefined } },
  ],
  [
    'the part on utang that goes beyond the limit',
    {
      rows: [
        { id: '1', method: 'cash', amount: 60 },
        { id: '2', method: 'utang', amount: 40 },
      ],
    },
    { customer: nena, standing: { isKnown: true, balance: 461, creditLimit: 500 } },
    expect.stringContaining('Limit: ₱500.00'),
  ],
  [
    'a first sale above the usual limit, by whoever sets limits',
    { method: 'utang' },
    { customer: nena, standing: { isKnown: false, balance: 0, creditLimit: 50, isOpen: true } },
    { payments: [{ amount: 100 }] },
  ],
  [
    'utang due yesterday',
    { method: 'utang', debtor: { dueDate: '2026-12-22' } },
    { customer: nena },
    'Choose today or a future payment date to continue.',
  ],
  [
    'cash and utang of nobody',
    {
      rows: [
        { id: '1', method: 'cash', amount: 60 },
        { id: '2', method: 'utang', amount: 40 },
      ],
    },
    {},
    'Utang needs a customer.',
  ],
  [
    'a bill for the part in cash, with change',
    {
      cash: '100',
      rows: [
        { id: '1', method: 'cash', amount: 60 },
        { id: '2', method: 'card', amount: 40 },
      ],
    },
    {},
    { payments: [{ amount: 60 }, { amount: 40 }], tendered: 140 },
  ],
  [
    'cash and utang',
    {
      rows: [
        { id: '1', method: 'cash', amount: 60 },
        { id: '2', method: 'utang', amount: 40 },
      ],
    },
    { customer: nena },
    {
      payments: [
        { method: 'cash', amount: 60 },
        { method: 'utang', amount: 40 },
      ],
      utang: { dueDate: '2027-01-22' },
    },
  ],
])('%s', (_, entry, situation, expected) => {
  const ready = readPayment(
    { ...newPaymentEntry(), ...entry },
    { due: 100, creditTermDays: 30, ...situation },
  );
  if ('problem' in ready) expect(ready.problem).toEqual(expected);
  else expect(ready).toMatchObject(expected as object);
});

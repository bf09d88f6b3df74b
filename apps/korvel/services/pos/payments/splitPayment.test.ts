import {
  allocate,
  type PaymentSelection,
  paymentsOfSplit,
  remainingFor,
  splitStateOf,
  startSplit,
  togglePaymentRow,
} from './splitPayment';

const row = (method: PaymentSelection['method'], amount: number, referenceNumber?: string) => ({
  id: `${method}${amount}`,
  method,
  amount,
  referenceNumber,
});

test.each<[string, PaymentSelection[], string]>([
  ['half a centavo', [row('cash', 60), row('card', 39.995)], 'complete'],
  ['a whole centavo', [row('cash', 60), row('card', 39.99)], 'not_allocated'],
  ['a blank reference', [row('cash', 60), row('gcash', 40, '  ')], 'needs_reference'],
])('judges a split of ₱100 that misses %s', (_, rows, state) => {
  expect(splitStateOf(rows, 100)).toBe(state);
});

test('a method is pressed on and off, but for checks, of which there may be several', () => {
  const methods = (rows: PaymentSelection[]) => rows.map(({ method, amount }) => [method, amount]);
  const cash = [row('cash', 60)];
  const both = togglePaymentRow(cash, 'gcash', 100);
  expect(methods(both)).toEqual([
    ['cash', 60],
    ['gcash', 40],
  ]);
  expect(togglePaymentRow(both, 'gcash', 100)).toEqual(cash);
  expect(togglePaymentRow(cash, 'cash', 100)).toEqual(cash);
  const checks = togglePaymentRow(togglePaymentRow(cash, 'check', 100, true), 'check', 100);
  expect(checks).toMatchObject([{}, { check: { status: 'pending' } }, { amount: 0 }]);
  expect(new Set(checks.map(({ id }) => id)).size).toBe(3);
  expect(remainingFor([row('cash', 150)], 100)).toBe(0);
});

test.each<[string, PaymentSelection[], number[]]>([
  ['the rest', [row('cash', 100), row('gcash', 0)], [30, 70]],
  ['its own amount beside a third', [row('cash', 100), row('gcash', 0), row('maya', 5)], [30, 0, 5]],
  ['what its code is worth', [row('cash', 100), row('gift_card', 20)], [30, 20]],
])('whoever types one amount leaves the other way to pay %s', (_, rows, amounts) => {
  const [typed] = rows;
  expect(typed && allocate(rows, 100, typed, 30).map(({ amount }) => amount)).toEqual(amounts);
});

test('hands over what pays, to the centavo', () => {
  const rows = [row('cash', 60.004), row('gcash', 0, 'x'), row('maya', 39.995, ' 77 ')];
  expect(paymentsOfSplit(rows, 100)).toEqual([
    { method: 'cash', amount: 60 },
    { method: 'maya', amount: 40, referenceNumber: '77' },
  ]);
});

test('a split begins with what was entered, beside the next way to pay that the branch takes', () => {
  const check = { bank: 'BDO', date: '2027-01-15' };
  const entered = { method: 'check' as const, reference: '000123', check };
  expect(startSplit(entered, 600, ['cash', 'check'], true)).toMatchObject([
    { method: 'check', amount: 600, referenceNumber: '000123', check: { ...check, status: 'pending' } },
    { method: 'cash', amount: 0 },
  ]);
  const inCash = { ...entered, method: 'cash' as const, reference: '' };
  const ways = (enabled: Parameters<typeof startSplit>[2]) =>
    startSplit(inCash, 80, enabled).map(({ method }) => method);
  expect(ways(['cash', 'utang', 'maya'])).toEqual(['cash', 'maya']);
  expect(ways(['cash', 'utang'])).toEqual(['cash']);
  expect(paymentsOfSplit(startSplit(inCash, 80, ['cash', 'gcash']), 80)).toEqual([
    { method: 'cash', amount: 80 },
  ]);
});

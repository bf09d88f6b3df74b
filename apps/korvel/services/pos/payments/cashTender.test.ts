import { writeAmount } from '@/platform/values/money';
import { type CashKey, pressCashKey, tenderOf } from './cashTender';

test.each([
  ['exactly what is due, however it was added up', 3 * 49.95, '149.85', { change: 0, canConfirm: true }],
  ['more', 123.45, '500', { tendered: 500, change: 376.55, insufficient: false }],
  ['less', 123.45, '100', { change: -23.45, insufficient: true, canConfirm: false }],
  ['nothing yet', 80, '', { tendered: 0, insufficient: false, canConfirm: false }],
  ['a grouped amount', 80, '1,500', { tendered: 1500 }],
  ['a number with letters behind it', 10, '12abc', { tendered: 0, insufficient: true }],
  ['letters', 10, 'abc', { tendered: 0, insufficient: true }],
])('takes %s', (_, total, text, expected) => {
  expect(tenderOf(total, 'cash', text)).toMatchObject(expected);
});

test('charges exactly what is due without cash', () => {
  expect(tenderOf(99.5, 'gcash', '')).toEqual({
    tendered: 99.5,
    change: 0,
    insufficient: false,
    canConfirm: true,
  });
  expect([100, 12.5].map(writeAmount)).toEqual(['100', '12.50']);
});

test.each<[string, CashKey[], string]>([
  ['', ['.', '5'], '0.5'],
  ['56.78', ['9', '00'], '56.78'],
  ['5.6', ['00'], '5.60'],
  ['1234567', ['8', '.'], '1234567.'],
  ['0', ['5', '00'], '500'],
  ['12.5', ['+500'], '512.5'],
  ['', ['+1000', '+20', 'back'], '102'],
  ['9999000', ['+1000'], '9999999'],
  ['75', ['clear'], ''],
])('keys after %p: %p', (text, keys, expected) => {
  expect(keys.reduce(pressCashKey, text)).toBe(expected);
});

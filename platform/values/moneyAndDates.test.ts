import { dayText, isOnPhilippineBusinessDate, philippineBusinessDate } from './businessDate';
import { formatNumber } from './formatNumber';
import { formatPeso, formatPrice, formatThermalPeso, readAmount, roundMoney } from './money';
import { clockText, nearDayText, nearTimeText } from './timeTexts';

test('amounts round to centavos, and none prints as minus nothing', () => {
  expect([0.1 + 0.2, 1234.565, -0.001].map(roundMoney)).toEqual([0.3, 1234.57, 0]);
  // The computer holds each of these a hair below the half centavo.
  expect([1.005, 9.5 * 0.95, (1.45 * 10) / 100, -1.005].map(roundMoney)).toEqual([1.01, 9.03, 0.15, -1]);
  expect([1234.5, Number.NaN, -0.001, -5].map(formatPeso)).toEqual(['₱1,234.50', '₱0.00', '₱0.00', '−₱5.00']);
  expect(formatThermalPeso(1234.5)).toBe('PHP 1234.50');
});

test('a price below a peso shows all that tells it from another, any other its centavos', () => {
  const prices = [0.062, 0.056, 0.05, 1 / 24, 0, 62, 1250.505, -0.0625];
  const written = ['₱0.062', '₱0.056', '₱0.05', '₱0.041667', '₱0.00', '₱62.00', '₱1,250.51', '−₱0.0625'];
  expect(prices.map((price) => formatPrice(price))).toEqual(written);
});

test('numbers are written as the browser would, without its formats', () => {
  const cases = [0, 7, 1250, 4800016641512, 1234567.5, 2.75, 0.0004, 1.0005, 1.005, 999.9996, -5, -1234.5];
  for (const decimals of [1, 2, 3]) {
    const format = new Intl.NumberFormat('en-PH', { maximumFractionDigits: decimals });
    expect(cases.map((value) => formatNumber(value, decimals))).toEqual(cases.map(format.format));
  }
  expect(formatNumber(-0.0001)).toBe('0');
});

test('an amount is wholly a number, with or without commas between the thousands, or none at all', () => {
  const typed = ['1,250', ' ₱1,234,567.50 ', '1250.5', '.5', '12.', '-5', ''];
  expect(typed.map(readAmount)).toEqual([1250, 1234567.5, 1250.5, 0.5, 12, -5, 0]);
  // The last one is a barcode.
  const unclear = [
    '1,25',
    '0,125',
    '1,2500',
    '12 50',
    '5k',
    '1.250.00',
    '-',
    '.',
    ',',
    '1e3',
    '4800016644290',
  ];
  expect(unclear.map(readAmount)).toEqual(unclear.map(() => Number.NaN));
});

test('the business day begins at midnight in Manila, whatever the device says', () => {
  expect(philippineBusinessDate('2026-03-02T15:59:59.999Z')).toBe('2026-03-02');
  expect(philippineBusinessDate(Date.parse('2026-03-02T16:00:00Z'))).toBe('2026-03-03');
  expect(philippineBusinessDate('yesterday')).toBe('');
  expect(isOnPhilippineBusinessDate('yesterday', '2026-03-02')).toBe(false);
  expect(isOnPhilippineBusinessDate(undefined, philippineBusinessDate())).toBe(true);
});

test('days and times are read as they are in Manila, and what is none stays as it stands', () => {
  jest.useFakeTimers({ now: Date.parse('2026-12-24T16:30:00Z') });
  const late = '2026-12-24T16:05:00Z';
  expect([late, '2026-12-25T00:05:00', '2026-12-25', 'bukas', ''].map(dayText)).toEqual([
    ...['Dec 25, 2026', 'Dec 25, 2026', 'Dec 25, 2026'],
    ...['bukas', ''],
  ]);
  expect([late, '13:05', '2026-12-25T09:05:00+08:00'].map(clockText)).toEqual([
    '12:05 AM',
    '1:05 PM',
    '9:05 AM',
  ]);
  expect(['2026-03-01', '2025-03-01'].map(nearDayText)).toEqual(['Mar 1', 'Mar 1, 2025']);
  expect([late, '2026-12-24T15:59:00Z', '2025-12-24T15:59:00Z'].map(nearTimeText)).toEqual([
    '12:05\u00a0AM',
    'Dec 24, 11:59\u00a0PM',
    'Dec 24, 2025, 11:59\u00a0PM',
  ]);
  jest.useRealTimers();
});

/*
 * Pins which category, type, amount and account a sentence gives, and that its date follows the
 * local calendar.
 */
import { parseVoiceTransactionMock } from './spokenTransaction';

test.each([
  ['Spent 350 pesos on diesel today.', { amount: 350, category: 'Diesel', type: 'expense' }],
  ['I gave my parents 7,500.', { amount: 7500, category: 'Family Support', type: 'expense' }],
  ['Received 950.50 in GCash', { amount: 950.5, category: 'Salary', type: 'income', account: 'GCash' }],
  ['Paid 20 for gas', { amount: 20, category: 'Diesel', type: 'expense' }],
  ['Lunch', { amount: 0, category: 'Other', type: 'expense' }],
])('"%s"', (sentence, expected) => {
  // Compares only the fields a row names, so an unexpected account would go unnoticed.
  expect(parseVoiceTransactionMock(sentence)).toMatchObject(expected);
});

test('the day is the one where the person is, not the one in Greenwich', () => {
  // A clock that shows June 6, while it is still June 5 in Greenwich.
  jest.useFakeTimers({ now: new Date('2026-06-05T20:00:00Z') });
  // Months count from 0: the 5 here is the 06 expected below.
  const local = { getFullYear: 2026, getMonth: 5, getDate: 6 } as const;
  const spies = Object.entries(local).map(([part, value]) =>
    jest.spyOn(Date.prototype, part as keyof typeof local).mockReturnValue(value),
  );
  const { date } = parseVoiceTransactionMock('Lunch 80');
  // Put back before the expectation, so that a failing one leaves no false clock to later tests.
  for (const spy of spies) spy.mockRestore();
  jest.useRealTimers();
  expect(date).toBe('2026-06-06');
});

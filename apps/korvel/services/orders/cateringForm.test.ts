import { startOfCateringForm, wrongInCateringForm } from './cateringForm';

const PAYMENT = 3;

test.each([
  ['', []],
  ['1,000', []],
  ['1,50', ['deposit']],
  ['5k', ['deposit']],
  ['-500', ['deposit']],
  ['8,001', ['deposit']],
])(
  'a down payment of "%s" is taken as typed or asked for again: nobody books it unpaid',
  (deposit, wrong) => {
    const event = { clientName: 'Luz Reyes', eventDate: '2026-12-31', pax: '80', pricePerPax: '100' };
    const errors = wrongInCateringForm({ ...startOfCateringForm(), ...event, deposit }, PAYMENT);
    expect(Object.keys(errors).filter((name) => errors[name as keyof typeof errors])).toEqual(wrong);
  },
);

test('a price that is no number is asked for', () => {
  const event = { clientName: 'Luz Reyes', eventDate: '2026-12-31', pax: '80', pricePerPax: '1,50' };
  expect(wrongInCateringForm({ ...startOfCateringForm(), ...event }, PAYMENT).pricePerPax).toBeTruthy();
});

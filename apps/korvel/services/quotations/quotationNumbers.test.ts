import { takeQuotationNumber } from './quotationNumbers';

afterEach(() => jest.useRealTimers());

test('a device without numbers in store gives none twice, also where its clock went back for a while', async () => {
  const taken = [];
  for (const day of ['2026-08-14', '2026-08-13', '2026-08-14']) {
    jest.useFakeTimers({ advanceTimers: true, now: new Date(`${day}T10:00:00+08:00`) });
    taken.push(await takeQuotationNumber({ businessId: 'farm-supply', branchId: 'main' }));
  }
  expect(taken[0]).toMatch(/^Q-20260814-[A-Z0-9]{6}-0001$/);
  expect(new Set(taken).size).toBe(3);
});

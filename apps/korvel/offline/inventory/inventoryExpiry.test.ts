import { writtenExpiry } from './inventoryExpiry';

test.each([
  ['2026-12-31', '2026-12-31'],
  ['12/31/2026', '2026-12-31'],
  ['31/12/2026', '2026-12-31'],
  ['1/5/27', '2027-01-05'],
  ['2027.1.5', '2027-01-05'],
  ['Dec 31, 2026', '2026-12-31'],
  ['31 Disyembre 2026', '2026-12-31'],
  ['2 Mayo 2027', '2027-05-02'],
  ['Dec 2027', 'Dec 2027'],
  ['EXP 12/26', 'EXP 12/26'],
  ['Lot 31 2026', 'Lot 31 2026'],
  ['2026-02-30', '2026-02-30'],
  ['', ''],
])('who types %j as an expiry is warned of %j', (typed, kept) => {
  expect(writtenExpiry(typed)).toBe(kept);
});

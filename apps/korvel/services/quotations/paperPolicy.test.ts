import { usualPrefix } from './paperPolicy';

test.each([
  ['Aling Nena Agri-Vet Supply', undefined, 'ANAV-Q'],
  ['Aling Nena Agri-Vet Supply', 'San Juan', 'ANAV-SJ-Q'],
  ['Agrivet', undefined, 'AGRI-Q'],
  ['Ñ', undefined, 'Q'],
  [undefined, undefined, 'Q'],
])('%s numbers the quotations of its branch %s with %s', (name, branch, prefix) => {
  expect(usualPrefix(name, branch)).toBe(prefix);
});

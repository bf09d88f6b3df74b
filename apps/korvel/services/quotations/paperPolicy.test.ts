import { usualPrefix } from './paperPolicy';

test.each([
  ['Aling Nena Agri-Vet Supply', 'ANAV-Q'],
  ['Agrivet', 'AGRI-Q'],
  ['Ñ', 'Q'],
  [undefined, 'Q'],
])('%s numbers its quotations %s', (name, prefix) => {
  expect(usualPrefix(name)).toBe(prefix);
});

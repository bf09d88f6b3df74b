import { inkOf, signatureAddress } from './signatureInk';

test('a signature can be gone on with, and its picture is as large as its ink', () => {
  const ink = 'M100 60l0 1L140 40L180 90';
  const address = signatureAddress(ink);
  expect(inkOf(address)).toBe(ink);
  expect(decodeURIComponent(address)).toContain('width="88" height="58" viewBox="96 36 88 58"');
  expect(inkOf('data:image/png;base64,AAAA')).toBe('');
});

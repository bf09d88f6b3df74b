import { encodeCode128Auto, encodeCode128B, encodeCode128C } from './code128';
import { encodeProductBarcode, isValidEan13 } from './productBarcode';

const symbols = (modules: string) => modules.slice(10, -23).match(/.{11}/g) ?? [];

test('draws a text with its check symbol and quiet zones', () => {
  const modules = encodeCode128B('abc');
  expect(modules).toMatch(/^0{10}11010010000.*11000111010110{10}$/);
  expect(modules).toHaveLength(88);
  // The check value of "abc" is 90, which is also the letter "z".
  expect(symbols(modules)[4]).toBe(symbols(encodeCode128B('z'))[1]);
  expect(() => encodeCode128B('ñ')).toThrow('standard letters');
  expect(() => encodeCode128B('')).toThrow('standard letters');
});

test('each letter has a symbol of its own, which begins with a bar and ends with a space', () => {
  const all = Array.from({ length: 95 }, (_, index) => String.fromCharCode(32 + index)).join('');
  const drawn = symbols(encodeCode128B(all)).slice(1, 96);
  expect(new Set(drawn).size).toBe(95);
  for (const symbol of drawn) {
    expect(symbol).toMatch(/^1.*0$/);
    // Scanners reject a symbol whose bars are an odd number of modules wide.
    expect(symbol.replaceAll('0', '').length % 2).toBe(0);
  }
});

test('pairs of digits take half the room, and their check symbol counts pairs', () => {
  const modules = encodeCode128C('975310');
  expect(modules).toHaveLength(88);
  // The check value of 97, 53 and 10 is 29, which is also the letter "=".
  expect(symbols(modules)[4]).toBe(symbols(encodeCode128B('='))[1]);
  expect(encodeCode128Auto('975310')).toBe(modules);
  expect(encodeCode128Auto('97531')).toBe(encodeCode128B('97531'));
  expect(() => encodeCode128C('97531')).toThrow('even number of digits');
});

test('a product number with a right check digit is drawn as every shop scans it', () => {
  expect(isValidEan13('9753102468018')).toBe(true);
  expect(isValidEan13('9753102468017')).toBe(false);
  // A published example of the standard: its first digit is 4.
  expect(encodeProductBarcode('4006381333931')).toBe(
    `${'0'.repeat(11)}101${'0001101'}${'0100111'}${'0101111'}${'0111101'}${'0001001'}${'0110011'}01010${'1000010'}${'1000010'}${'1000010'}${'1110100'}${'1000010'}${'1100110'}101${'0'.repeat(11)}`,
  );
  expect(encodeProductBarcode('9753102468017')).toBe(encodeCode128B('9753102468017'));
});

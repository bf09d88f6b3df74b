import { encodeCode128B } from './code128';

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

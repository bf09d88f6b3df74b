import { readSavedText, withoutPesoSign } from './savedText';

test.each([
  ['UTF-8', [0xef, 0xbb, 0xbf, 0x4e, 0x69, 0xc3, 0xb1, 0x6f, 0xe2, 0x82, 0xb1], 'Niño₱'],
  ['the letters of Windows', [0x4e, 0x69, 0xf1, 0x6f, 0x92, 0x73, 0x20, 0x80], 'Niño’s €'],
  ['Unicode text', [0xff, 0xfe, 0x4e, 0, 0x69, 0, 0xf1, 0, 0x6f, 0, 0xb1, 0x20], 'Niño₱'],
])('a name that was saved in %s is read as it was typed', (_, bytes, text) => {
  expect(readSavedText(Uint8Array.from(bytes))).toBe(text);
});

test.each(['₱1,250.50', '?1,250.50', 'PHP 1,250.50', 'P1,250.50', '1,250.50 php', ' 1,250.50'])(
  '%j is an amount without its sign',
  (text) => expect(withoutPesoSign(text).trim()).toBe('1,250.50'),
);

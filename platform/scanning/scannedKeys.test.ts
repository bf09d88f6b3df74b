import { ScannedKeys } from './scannedKeys';

function type(text: string, pace: number, keys = new ScannedKeys(), start = 0) {
  const codes: Array<string | undefined> = [];
  [...text].forEach((key, index) => {
    codes.push(keys.press(key === '⏎' ? 'Enter' : key, start + index * pace).code);
  });
  return codes.filter(Boolean);
}

test.each<[string, string, number, string[]]>([
  ['a scanner', '4800010000017⏎', 3, ['4800010000017']],
  ['a slow one', 'SKU-77a⏎', 40, ['SKU-77a']],
  ['two in a row', '48001⏎48002⏎', 10, ['48001', '48002']],
  ['a quick typist', 'gatas⏎', 90, []],
  ['a short amount on a number pad', '500⏎', 30, []],
])('%s', (_, text, pace, codes) => expect(type(text, pace)).toEqual(codes));

test('what was typed before a scan is no part of its code', () => {
  const keys = new ScannedKeys();
  type('12', 120, keys);
  expect(type('48001⏎', 3, keys, 1000)).toEqual(['48001']);
});

import { buildLogoSvg } from './nameLogo';

const linesOf = (name: string, key: 'name-black' | 'name-plain' = 'name-plain') =>
  [
    ...decodeURIComponent(buildLogoSvg({ key }, name)).matchAll(
      /y="(\d+)".*?font-size="(\d+)".*?>([^<]*)<\/text>/g,
    ),
  ].map(([, y, size, text]) => `${y} ${size} ${text}`);

test.each([
  ['  Kape   ni Ana ', ['90 58 Kape ni Ana']],
  ['Tindahan ni Ana', ['90 48 Tindahan ni Ana']],
  ['Panaderia Santa Monica', ['90 40 Panaderia Santa Monica']],
  ['Santamaria Consolacion Corporation', ['50 32 Santamaria Consolacion', '96 32 Corporation']],
  [
    'Kakaiba1 Kakaiba2 Kakaiba3 Kakaiba4 Kakaiba5',
    ['38 29 Kakaiba1 Kakaiba2', '74 29 Kakaiba3 Kakaiba4', '110 29 Kakaiba5'],
  ],
  ['Ana & <Bea>', ['90 58 Ana &amp; &lt;Bea&gt;']],
  ['', ['90 58 Korvel']],
])('draws "%s" in lines that fit', (name, lines) => {
  expect(linesOf(name)).toEqual(lines);
});

test('white on black has a ground, and the printer knows it by its mark', () => {
  const [black, plain] = (['name-black', 'name-plain'] as const).map((key) =>
    decodeURIComponent(buildLogoSvg({ key }, 'Ana')),
  );
  expect(black).toMatch(/data-style="reverse".*<rect .*fill="#FFFFFF"/);
  expect(plain).toMatch(/data-style="plain"/);
  expect(plain).not.toContain('<rect');
});

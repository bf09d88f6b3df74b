import { statGridSizing } from './statGridSizing';

test.each([
  [400, 4, { compact: true, tight: true, gap: 2 }],
  [400, 3, { compact: true, tight: false, gap: 8 }],
  [1200, 10, { compact: false, tight: false, gap: 12 }],
  [1200, 11, { compact: false, tight: true, gap: 2 }],
  [400, 0, { compact: true, tight: false, gap: 8 }],
])('%i wide with %i cards', (width, count, sizing) => {
  expect(statGridSizing(width, count)).toEqual(sizing);
});

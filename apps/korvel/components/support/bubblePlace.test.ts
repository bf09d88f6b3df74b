import { isOverTarget, restingPlace } from './bubblePlace';

const phone = { width: 360, height: 740, bottom: 86 };

test('on a small phone a finger that slips leaves the bubble, and one that brings it to the target hides it', () => {
  for (const x of [-30, -6, 0, 6]) expect(isOverTarget({ x, y: x }, phone)).toBe(false);
  expect(isOverTarget({ x: -130, y: -16 }, phone)).toBe(true);
});

test.each([
  [
    { x: -140, y: -40 },
    { x: -264, y: -40 },
  ],
  [
    { x: -130, y: -40 },
    { x: 0, y: -40 },
  ],
  [
    { x: 0, y: -900 },
    { x: 0, y: -554 },
  ],
  [
    { x: 0, y: 50 },
    { x: 0, y: 0 },
  ],
])('let go at %o, it rests at %o', (from, to) => {
  expect(restingPlace(from, phone)).toEqual(to);
});

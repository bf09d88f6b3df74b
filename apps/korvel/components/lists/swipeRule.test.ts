import { resolveSwipe, takesOver } from './swipeRule';

test.each([
  [{ x: 38, y: 0 }, 'select'],
  [{ x: -38, y: 30 }, 'open'],
  [{ x: -38, y: 31 }, 'none'],
  [{ x: 37, y: 0 }, 'none'],
] as const)('a finger that went %j: %s', (move, outcome) => {
  expect(resolveSwipe(move)).toBe(outcome);
});

test('whoever taps or scrolls keeps what is under the finger', () => {
  expect([takesOver({ x: 21, y: 0 }), takesOver({ x: 40, y: 60 }), takesOver({ x: 22, y: 5 })]).toEqual([
    false,
    false,
    true,
  ]);
});

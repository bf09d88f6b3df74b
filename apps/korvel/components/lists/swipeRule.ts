/** How far a finger has gone since it touched. */
export interface Move {
  x: number;
  y: number;
}

const isSideways = ({ x, y }: Move) => Math.abs(x) > 1.25 * Math.abs(y);

/** Answers whether a move is a swipe: before that, it may still be a tap, or somebody who scrolls. */
export const takesOver = (move: Move): boolean => Math.abs(move.x) >= 22 && isSideways(move);

export function resolveSwipe(move: Move): 'select' | 'open' | 'none' {
  if (Math.abs(move.x) < 38 || !isSideways(move)) return 'none';
  return move.x > 0 ? 'select' : 'open';
}

export interface Offset {
  x: number;
  y: number;
}

/** The window, and how far above its bottom edge the bubble rests. */
export interface BubbleRoom {
  width: number;
  height: number;
  bottom: number;
}

export const BUBBLE = 64;
export const HIDE_TARGET = 88;

/** Where the bubble stops at the left, and how high it goes: measured from where it rests. */
const leftStop = ({ width }: BubbleRoom): number => -(width - 96);
const topLimit = ({ height, bottom }: BubbleRoom): number => -Math.max(0, height - bottom - 100);

/**
 * The bubble hides where it touches the target's middle, wherever that lies. On a phone of 360 points the target is so near to where
 * the bubble rests that a larger reach would take it away at the first touch.
 */
export function isOverTarget({ x, y }: Offset, { width, height, bottom }: BubbleRoom): boolean {
  const bubble = { x: width - 50 + x, y: height - bottom - 32 + y };
  const target = { x: width / 2, y: height - bottom - 48 };
  return Math.hypot(bubble.x - target.x, bubble.y - target.y) <= HIDE_TARGET / 2 + 12;
}

/** At the nearer side, within the window. */
export function restingPlace({ x, y }: Offset, room: BubbleRoom): Offset {
  const left = leftStop(room);
  return { x: x < left / 2 ? left : 0, y: Math.min(0, Math.max(topLimit(room), y)) };
}

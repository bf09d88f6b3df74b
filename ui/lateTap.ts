import type { GestureResponderEvent, NativeTouchEvent } from 'react-native';

/** Shorter than it takes to see what has come and to want it. */
const SEEN_MS = 350;
/** A finger never comes down on the same spot. */
const REACH = 24;

let last = { x: 0, y: 0, at: 0 };
let changedAt = 0;

/** A layer has opened or closed: something else lies under the finger now. */
export function noteLayerChange(): void {
  changedAt = Date.now();
}

/**
 * Whether this tap was meant for what lay here a moment ago: many people tap twice, and more so on a slow phone. It would put the goods
 * below a dialog into the cart, or close what the first tap has opened.
 */
export function isLateTap(event: GestureResponderEvent | undefined): boolean {
  const {
    pageX: x,
    pageY: y,
    pointerType,
  }: Partial<NativeTouchEvent> & { pointerType?: string } = event?.nativeEvent ?? {};
  // Keys and screen readers tell no place.
  if (!x || !y || pointerType === 'mouse') return false;
  const at = Date.now();
  // Whoever has tapped on what came means it: a cashier enters "00" before others have looked.
  const isLate =
    last.at <= changedAt && at - changedAt < SEEN_MS && Math.hypot(x - last.x, y - last.y) < REACH;
  if (!isLate) last = { x, y, at };
  return isLate;
}

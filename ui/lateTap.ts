import { useEffect } from 'react';
import type { GestureResponderEvent, NativeTouchEvent } from 'react-native';

/** Shorter than it takes to see what has come and to want it. */
const SEEN_MS = 350;
/** A finger never comes down on the same spot. */
const REACH = 24;

let last = { x: 0, y: 0, at: 0 };
let changedAt = 0;

function noteChange() {
  changedAt = Date.now();
}

/**
 * Notes a change under the finger, for what covers a part of the screen: as it comes and as it goes,
 * something else lies there.
 */
export function useNewUnderFinger(isShown = true): void {
  useEffect(() => {
    if (!isShown) return;
    noteChange();
    return noteChange;
  }, [isShown]);
}

/**
 * Whether this tap was meant for what lay here a moment ago: many people tap twice, and more so on a slow phone. It would put the goods
 * below a dialog into the cart, complete a sale before anybody has seen how it is paid, or put its change away.
 */
export function isLateTap(event: GestureResponderEvent | undefined): boolean {
  const {
    pageX: x,
    pageY: y,
    pointerType,
    detail: clicks = 1,
  }: Partial<NativeTouchEvent> & { pointerType?: string; detail?: number } = event?.nativeEvent ?? {};
  // Keys and screen readers tell no place.
  if (!x || !y) return false;
  const at = Date.now();
  // For a mouse, the browser itself says what is a double click. A clock that was put back tells nothing.
  const isSecond = pointerType === 'mouse' ? clicks > 1 : at >= changedAt && at - changedAt < SEEN_MS;
  // A second tap on what came after the first one is meant: a cashier enters "00" before others have looked.
  const isLate = isSecond && last.at <= changedAt && Math.hypot(x - last.x, y - last.y) < REACH;
  if (!isLate) last = { x, y, at };
  return isLate;
}

import { useEffect, useRef, useState } from 'react';
import { PanResponder, type PanResponderGestureState } from 'react-native';

const edgeWidth = 32;
const againWithinMs = 650;
const hintMs = 1600;

/** A gesture that is not taken yet has no starting point of its own. */
const startOf = ({ moveX, dx }: PanResponderGestureState): number => moveX - dx;

function startsAtEdge(gesture: PanResponderGestureState): boolean {
  const { dx, dy } = gesture;
  return startOf(gesture) <= edgeWidth && dx > 12 && dx > 2 * Math.abs(dy);
}

/** A long way to the right, or a shorter one with speed. */
export function isMenuSwipe({ dx, vx }: { dx: number; vx: number }): boolean {
  return dx >= 54 || (dx >= 34 && vx > 0.35);
}

/** Opens the menu with a swipe from the left edge; in double-swipe mode the first one only announces it. */
export function useEdgeSwipe(enabled: boolean, doubleSwipe: boolean, openDrawer: () => void) {
  const [hint, setHint] = useState(false);
  const startX = useRef(0);
  const lastSwipeAt = useRef<number | null>(null);
  const hintTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hintTimer.current), []);

  function open() {
    clearTimeout(hintTimer.current);
    lastSwipeAt.current = null;
    setHint(false);
    openDrawer();
  }

  function onSwipe() {
    const now = Date.now();
    const isSecond = lastSwipeAt.current !== null && now - lastSwipeAt.current <= againWithinMs;
    if (!doubleSwipe || isSecond) {
      open();
      return;
    }
    lastSwipeAt.current = now;
    clearTimeout(hintTimer.current);
    setHint(true);
    hintTimer.current = setTimeout(() => setHint(false), hintMs);
  }

  const { panHandlers } = PanResponder.create({
    // Only a swipe is taken from the screen below; its taps at the edge stay its own.
    onMoveShouldSetPanResponderCapture(_, gesture) {
      startX.current = startOf(gesture);
      return enabled && startsAtEdge(gesture);
    },
    onPanResponderRelease(_, { moveX, vx }) {
      if (isMenuSwipe({ dx: moveX - startX.current, vx })) onSwipe();
    },
  });
  return { panHandlers, showsHint: hint && enabled, onSwipe, open };
}

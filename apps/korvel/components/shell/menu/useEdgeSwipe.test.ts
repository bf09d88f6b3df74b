import { act, renderHook } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import { isMenuSwipe, useEdgeSwipe } from './useEdgeSwipe';

test.each([
  [54, 0, true],
  [53, 0.35, false],
  [34, 0.36, true],
  [33, 2, false],
])('a swipe of %d points at %d points a millisecond counts: %s', (dx, vx, counts) => {
  expect(isMenuSwipe({ dx, vx })).toBe(counts);
});

/** A finger that has gone from one place to another. */
function finger(from: number, to: number) {
  const touch = { touchActive: true, currentTimeStamp: 20, previousTimeStamp: 4 };
  const places = { previousPageX: from, currentPageX: to, previousPageY: 300, currentPageY: 302 };
  const history = { numberActiveTouches: 1, indexOfSingleActiveTouch: 0, mostRecentTimeStamp: 20 };
  return {
    nativeEvent: { touches: [{}] },
    touchHistory: { ...history, touchBank: [{ ...touch, ...places }] },
  } as unknown as GestureResponderEvent;
}

test.each([
  [20, 40, true],
  [120, 180, false],
])('a swipe from %d to %d is for the menu: %s', (from, to, isTaken) => {
  const { panHandlers } = renderHook(() => useEdgeSwipe(true, false, jest.fn())).result.current;
  expect(panHandlers.onMoveShouldSetResponderCapture?.(finger(from, to))).toBe(isTaken);
});

test('at the till the first swipe only announces the menu, and the announcement opens it', () => {
  jest.useFakeTimers();
  const openDrawer = jest.fn();
  const { result } = renderHook(() => useEdgeSwipe(true, true, openDrawer));
  const swipe = () => act(() => result.current.onSwipe());
  swipe();
  act(() => jest.advanceTimersByTime(651));
  swipe();
  expect(openDrawer).not.toHaveBeenCalled();
  expect(result.current.showsHint).toBe(true);
  act(() => jest.advanceTimersByTime(650));
  swipe();
  expect(openDrawer).toHaveBeenCalledTimes(1);
  expect(result.current.showsHint).toBe(false);
  swipe();
  act(() => jest.advanceTimersByTime(1600));
  expect(result.current.showsHint).toBe(false);
  act(() => result.current.open());
  expect(openDrawer).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});

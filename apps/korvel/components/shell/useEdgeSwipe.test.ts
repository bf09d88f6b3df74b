import { act, renderHook } from '@testing-library/react-native';
import { isMenuSwipe, useEdgeSwipe } from './useEdgeSwipe';

test.each([
  [54, 0, true],
  [53, 0.35, false],
  [34, 0.36, true],
  [33, 2, false],
])('a swipe of %d points at %d points a millisecond counts: %s', (dx, vx, counts) => {
  expect(isMenuSwipe({ dx, vx })).toBe(counts);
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

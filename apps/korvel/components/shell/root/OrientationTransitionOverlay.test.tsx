/*
 * Turns the window and announces turns under fake timers, then reads from the rendered tree
 * whether the overlay covers the screen.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Dimensions } from 'react-native';
import { testOrientation } from '@/platform/testing/orientation';
import { OrientationTransitionOverlay } from './OrientationTransitionOverlay';

jest.mock('expo-router', () => ({ usePathname: () => '/korvel/pos' }));

const turnWindow = (width: number, height: number) =>
  Dimensions.set({ window: { width, height, scale: 1, fontScale: 1 } });
const isCovered = () => screen.toJSON() !== null;
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

beforeEach(() => {
  jest.useFakeTimers();
  turnWindow(400, 800);
  render(<OrientationTransitionOverlay />);
});
afterEach(() => {
  jest.useRealTimers();
});

test('a turn of the window is covered until the new arrangement stands, however late it is announced', () => {
  expect(isCovered()).toBe(false);
  act(() => turnWindow(800, 400));
  act(() => testOrientation.turn('landscape'));
  // The least time of 70 ms and 24 ms to settle make 94: the hide timer fires just now, and the
  // fade is still to come.
  pass(94);
  expect(isCovered()).toBe(true);
  pass(250);
  expect(isCovered()).toBe(false);
});

test('an announced turn that never comes is covered no longer than half a second', () => {
  act(() => testOrientation.turn('landscape'));
  // The window never turned, so only the fallback ends this cover: 360 ms, then 24 ms to settle,
  // as the least time has long passed.
  pass(384);
  expect(isCovered()).toBe(true);
  pass(250);
  expect(isCovered()).toBe(false);
});

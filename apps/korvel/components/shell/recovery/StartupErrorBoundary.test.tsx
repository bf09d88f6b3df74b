/*
 * Checks the boundary's one automatic retry, its button and its reference line, with fake timers
 * in place of the real delay. The module remembers across mounts that it has retried, so the test
 * of that retry needs a freshly loaded module.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { StartupErrorBoundary } from './StartupErrorBoundary';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('the known passing fault is retried by itself, once in a run of the app', () => {
  const retry = jest.fn(async () => {});
  const fault = new TypeError('Cannot convert Symbol to string');
  const { unmount } = render(<StartupErrorBoundary error={fault} retry={retry} />);
  expect(screen.getByText('Opening Korvel…')).toBeTruthy();
  // The delay is 32 ms: nothing may happen at 31, and one more millisecond fires the timer.
  act(() => jest.advanceTimersByTime(31));
  expect(retry).not.toHaveBeenCalled();
  act(() => jest.advanceTimersByTime(1));
  expect(retry).toHaveBeenCalledTimes(1);
  unmount();

  render(<StartupErrorBoundary error={fault} retry={retry} />);
  expect(screen.getByText('Reference: TypeError - Cannot convert Symbol to string')).toBeTruthy();
  act(() => jest.advanceTimersByTime(1000));
  expect(retry).toHaveBeenCalledTimes(1);
  fireEvent.press(screen.getByText('Try Again'));
  expect(retry).toHaveBeenCalledTimes(2);
});

// An empty name becomes StartupError and an empty message adds no dash. In the second case "one
// two " takes 8 characters, so 172 more fill the message to 180.
test.each([
  [Object.assign(new Error(), { name: '' }), 'Reference: StartupError'],
  [new RangeError(`one\r\ntwo ${'x'.repeat(200)}`), `Reference: RangeError - one two ${'x'.repeat(172)}`],
])('the reference fits one line', (error, reference) => {
  render(<StartupErrorBoundary error={error} retry={async () => {}} />);
  expect(screen.getByText(reference)).toBeTruthy();
});

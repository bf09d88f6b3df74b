import { render, screen } from '@testing-library/react-native';
import { KorvelRuntimeGuard } from './KorvelRuntimeGuard';

test('errors outside the screens are written down and end nothing, and each is warned of once', async () => {
  const before = jest.fn();
  const utilities = (
    globalThis as unknown as {
      ErrorUtils: { getGlobalHandler(): (error: unknown) => void; setGlobalHandler(handler: unknown): void };
    }
  ).ErrorUtils;
  utilities.setGlobalHandler(before);
  const errors = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  const warnings = jest.spyOn(console, 'warn').mockImplementation(() => undefined);
  const clock = jest.spyOn(Date, 'now').mockReturnValue(0);
  await render(<KorvelRuntimeGuard />);

  const fail = (at: number, thrown: unknown) => {
    clock.mockReturnValue(at);
    utilities.getGlobalHandler()(thrown);
  };
  fail(3000, 'early');
  fail(5000, 'early');
  fail(10_000, 'late');
  fail(12_000, 'late');
  expect(errors.mock.calls.map(([, ...rest]) => rest)).toEqual([
    ['native', 'early', 'no_stack'],
    ['native', 'early', 'no_stack'],
    ['native', 'late', 'no_stack'],
    ['native', 'late', 'no_stack'],
  ]);
  expect(warnings.mock.calls.map(([label]) => label)).toEqual([
    '[Korvel startup background error contained]',
    '[Korvel startup background error contained]',
    '[Korvel background error contained]',
  ]);
  expect(before).not.toHaveBeenCalled();

  await screen.unmount();
  expect(utilities.getGlobalHandler()).toBe(before);
  jest.restoreAllMocks();
});

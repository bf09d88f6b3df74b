import { renderHook } from '@testing-library/react-native';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { useCacheAsideRefresh } from './useCacheAsideRefresh';

test('a screen keeps one subscription over its renders, and the newest callback hears the change', () => {
  jest.useFakeTimers();
  const subscribe = jest.spyOn(cacheAsideService, 'subscribe');
  const [first, second, third] = [jest.fn(), jest.fn(), jest.fn()];
  const { rerender, unmount } = renderHook(
    ({ domains, onChange }: { domains: string[]; onChange: () => void }) =>
      useCacheAsideRefresh(domains, onChange),
    { initialProps: { domains: ['products'], onChange: first } },
  );
  const announce = () => {
    cacheAsideService.publish(['products']);
    jest.advanceTimersByTime(32);
  };
  rerender({ domains: ['products'], onChange: second });
  announce();
  expect(subscribe).toHaveBeenCalledTimes(1);
  rerender({ domains: ['customers'], onChange: third });
  announce();
  unmount();
  announce();
  expect([first, second, third].map((callback) => callback.mock.calls.length)).toEqual([0, 1, 0]);
  jest.useRealTimers();
});

import { withBrowserLock } from './browserLock';

test('work whose turn comes while the print window is open is done once that is closed; its own failure is told', async () => {
  // Only the first request is refused, before the work is called; the second, 50 ms later, runs
  // it.
  const request = jest
    .fn((_name: string, work: () => Promise<unknown>) => work())
    .mockRejectedValueOnce(new Error('The provided callback is no longer runnable.'));
  Object.defineProperty(globalThis, 'navigator', { value: { locks: { request } }, configurable: true });
  expect(await withBrowserLock('till', async () => 'stored')).toBe('stored');
  const failing = jest.fn().mockRejectedValue(new Error('The device is full.'));
  await expect(withBrowserLock('till', failing)).rejects.toThrow('The device is full.');
  // Work that has begun is never run again, whatever its error.
  expect(failing).toHaveBeenCalledTimes(1);
});

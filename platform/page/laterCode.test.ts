/*
 * Drives laterCode on a fake clock, so that its pauses between attempts pass at once. One test
 * counts how often nested requests reach a loader that keeps failing; the other tells the failure
 * that is tried again from one that is passed on.
 */
import { laterCode } from './laterCode';

const lost = Object.assign(new Error('Loading module failed.'), { name: 'AsyncRequireError' });

test('parts that ask for each other without a network are not asked for more and more often', async () => {
  jest.useFakeTimers();
  const shared = jest.fn().mockRejectedValue(lost);
  void laterCode(() => Promise.all([Promise.reject(lost), laterCode(shared)]));
  await jest.advanceTimersByTimeAsync(60_000);
  // One attempt at the start and one after each pause of 2000 ms make about 31 in a minute.
  expect(shared.mock.calls.length).toBeLessThan(40);
  jest.useRealTimers();
});

test('code that did not arrive is asked for again, and code that breaks says so', async () => {
  jest.useFakeTimers();
  const load = jest.fn().mockRejectedValueOnce(lost).mockRejectedValueOnce(lost).mockResolvedValue('code');
  const asked = laterCode(load);
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await asked).toBe('code');
  await expect(laterCode(() => Promise.reject(new TypeError('broken')))).rejects.toThrow('broken');
  jest.useRealTimers();
});

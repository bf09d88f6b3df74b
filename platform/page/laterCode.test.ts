import { laterCode } from './laterCode';

test('code that did not arrive is asked for again, and code that breaks says so', async () => {
  jest.useFakeTimers();
  const lost = Object.assign(new Error('Loading module failed.'), { name: 'AsyncRequireError' });
  const load = jest.fn().mockRejectedValueOnce(lost).mockRejectedValueOnce(lost).mockResolvedValue('code');
  const asked = laterCode(load);
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await asked).toBe('code');
  await expect(laterCode(() => Promise.reject(new TypeError('broken')))).rejects.toThrow('broken');
  jest.useRealTimers();
});

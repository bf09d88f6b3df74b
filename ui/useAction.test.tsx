import { renderHook, act as settle } from '@testing-library/react-native';
import { useAction } from './useAction';

test('two presses before the next drawing pay once, and a failure leaves room for another try', async () => {
  const { result } = renderHook(() => useAction<'pay'>());
  const work = jest.fn().mockRejectedValueOnce(new Error('no network')).mockResolvedValue(undefined);
  const { act } = result.current;
  const failures: unknown[] = [];
  const press = () => act('pay', work).catch((failure) => failures.push(failure));

  await settle(async () => {
    press();
    press();
  });
  expect(work).toHaveBeenCalledTimes(1);
  expect(failures).toEqual([new Error('no network')]);
  expect(result.current.action).toBeNull();

  await settle(press);
  expect(work).toHaveBeenCalledTimes(2);
});

test('whoever says how a failure is told hears of it, and nobody else does', async () => {
  const told = jest.fn();
  const { result } = renderHook(() => useAction<'pay'>(told));
  await settle(() => result.current.act('pay', () => Promise.reject(new Error('no network'))));
  expect(told).toHaveBeenCalledWith(new Error('no network'));
  expect(result.current.action).toBeNull();
});

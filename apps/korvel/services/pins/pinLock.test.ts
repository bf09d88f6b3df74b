import { slowWrongTries } from './pinLock';

test('whoever guesses waits longer and longer; the right password ends it', async () => {
  const seconds: number[] = [];
  const timer = jest.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, ms = 0) => {
    seconds.push(ms / 1000);
    queueMicrotask(run);
  }) as never);
  for (const isRight of [false, false, false, false, false, true, false]) {
    expect(await slowWrongTries(async () => isRight)).toBe(isRight);
  }
  // Somebody else's own PIN takes nothing off.
  const cashierPin = (isRight: boolean) => slowWrongTries(async () => isRight, 'pin:ana');
  for (const isRight of [false, false, false]) await cashierPin(isRight);
  await slowWrongTries(async () => true, 'pin:ben');
  await cashierPin(true);
  const guess = () => slowWrongTries(async () => false, 'pin:leo');
  await Promise.all([guess(), guess(), guess()]);
  await guess();
  timer.mockRestore();
  expect(seconds).toEqual([1, 2, 4, 1, 1]);
});

import { runAfterInteractions } from '@/platform/app/background';

let last: Promise<unknown> = Promise.resolve();

function whenIdle(): Promise<void> {
  return new Promise((resolve) => {
    runAfterInteractions(resolve);
  });
}

/** Heavy work of the whole app, one piece at a time and out of the way of a running touch or animation. */
export const performanceWorkScheduler = {
  /** The label names the work for whoever reads the calls; all share one queue. */
  runSerialized<T>(
    _label: string,
    task: () => T | Promise<T>,
    { deferUntilIdle = true }: { deferUntilIdle?: boolean } = {},
  ): Promise<T> {
    const result = last.then(async () => {
      if (deferUntilIdle) await whenIdle();
      return task();
    });
    last = result.catch(() => undefined);
    return result;
  },
};

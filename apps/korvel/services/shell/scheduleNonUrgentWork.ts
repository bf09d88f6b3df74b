import { runAfterInteractions } from '@/platform/app/background';

/** Runs the task once the delay has passed and the user's interactions are over; answers how to cancel it. */
export function scheduleNonUrgentWork(task: () => unknown, delayMs = 320): () => void {
  let withdraw: (() => void) | undefined;
  const timer = setTimeout(() => {
    withdraw = runAfterInteractions(task);
  }, delayMs);
  return () => {
    clearTimeout(timer);
    withdraw?.();
  };
}

import { onceCalm } from './calm';

const patienceMs = 2000;

function onceIdle(work: () => unknown): () => void {
  if (typeof requestIdleCallback === 'function') {
    const request = requestIdleCallback(() => work(), { timeout: patienceMs });
    return () => cancelIdleCallback(request);
  }
  // Safari tells of no idle time.
  const timer = setTimeout(work, 1);
  return () => clearTimeout(timer);
}

/**
 * Runs the work once the first screen stands, and touches and animations leave the app idle, or after two seconds on a
 * device that is never idle; answers how to cancel it.
 */
export function runAfterInteractions(work: () => unknown): () => void {
  let cancel = () => {};
  const cancelWait = onceCalm(() => {
    cancel = onceIdle(work);
  });
  return () => {
    cancelWait();
    cancel();
  };
}

export function onNextFrame(work: () => unknown): () => void {
  const request = requestAnimationFrame(() => work());
  return () => cancelAnimationFrame(request);
}

import { isDatabaseAsked } from '@/platform/storage/sqlite.web';

const STEP_MS = 50;
const CALM_STEPS = 6;
const LONGEST_MS = 15_000;

/** Undefined once the start is over. */
let waiting: Set<() => void> | undefined = new Set();

/** A busy page hears its timers late. */
function watch(calmSteps: number) {
  const due = performance.now() + STEP_MS;
  setTimeout(() => {
    const now = performance.now();
    const steps = now - due < 10 && !isDatabaseAsked() ? calmSteps + 1 : 0;
    if (steps < CALM_STEPS && now < LONGEST_MS) return watch(steps);
    const works = waiting;
    waiting = undefined;
    for (const work of works ?? []) work();
  }, STEP_MS);
}
watch(0);

/**
 * Runs the work once the start is over; answers how to cancel it. A start keeps a slow phone busy for seconds, with short
 * waits for the disk: whatever uses these holds up the first screen.
 */
export function onceCalm(work: () => void): () => void {
  if (!waiting) {
    work();
    return () => {};
  }
  const own = () => work();
  waiting.add(own);
  return () => waiting?.delete(own);
}

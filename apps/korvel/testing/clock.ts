import type { Instant } from '@/platform/values/businessDate';
import { movedDate } from '@/platform/values/movedDate';

const RealDate = Date;
let offset = 0;
globalThis.Date = movedDate(() => offset, RealDate);
afterEach(() => {
  offset = 0;
});

/**
 * Sets the clock of a test that names a date, which otherwise fails some months later or in the last hours of a day: time
 * goes on from there until the test ends. The cloud of a test business that is opened afterwards has the same time.
 */
export function setClock(time: Instant): void {
  const now = new Date(time).getTime();
  // Tests of screens have timers of their own, and a clock with them.
  if ('clock' in setTimeout) jest.setSystemTime(now);
  else offset = now - RealDate.now();
}

/** How many milliseconds the test's clock is ahead of the machine's. */
export const clockAhead = (): number => offset;

/** The clocks of small shops' devices stand where they like. */
export async function atWrongTime<T>(ahead: number, work: () => Promise<T>): Promise<T> {
  const before = offset;
  offset += ahead;
  try {
    return await work();
  } finally {
    offset = before;
  }
}

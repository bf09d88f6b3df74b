import { movedDate } from '@/platform/values/movedDate';

/** The clocks of small shops' devices stand where they like. */
export async function atWrongTime<T>(offset: number, work: () => Promise<T>): Promise<T> {
  const RealDate = Date;
  globalThis.Date = movedDate(() => offset);
  try {
    return await work();
  } finally {
    globalThis.Date = RealDate;
  }
}

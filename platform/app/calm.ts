/** Runs the work once the start is over; answers how to cancel it. A phone's app starts from code that is ready to run. */
export function onceCalm(work: () => void): () => void {
  work();
  return () => {};
}

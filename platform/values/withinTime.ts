/** The answer, or an error after `ms`. The work goes on; nobody waits for it any more. */
export function withinTime<T>(work: PromiseLike<T>, ms: number, tooLate: string): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(tooLate)), ms);
    work.then(resolve, reject).then(() => clearTimeout(timer));
  });
}

export interface Comparison {
  name: string;
  /** How often the plain work fits into ours. */
  ratio: number;
  limit: number;
  plain: number;
  ours: number;
  unit: string;
}

/** All groups together take ten minutes: what is slow shows it in few rounds. */
const LONGEST_MS = 10_000;
const FEWEST_ROUNDS = 5;

export const median = (times: number[]): number =>
  times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;

async function timeOf(work: (round: number) => Promise<unknown>, round: number): Promise<number> {
  const start = performance.now();
  const own = await work(round);
  // Work that is only a part of what it does says itself how long that took.
  return typeof own === 'number' ? own : performance.now() - start;
}

/** Takes turns, so that whatever else slows this machine down slows both. */
export async function compare(
  name: string,
  options: {
    limit: number;
    rounds?: number;
    plain(round: number): Promise<unknown>;
    ours(round: number): Promise<unknown>;
  },
): Promise<Comparison> {
  const { limit, rounds = 101 } = options;
  const plain: number[] = [];
  const ours: number[] = [];
  const start = performance.now();
  for (let round = 0; round < rounds; round += 1) {
    if (round >= FEWEST_ROUNDS && performance.now() - start > LONGEST_MS) break;
    plain.push(await timeOf(options.plain, round));
    ours.push(await timeOf(options.ours, round));
  }
  const [bare, own] = [median(plain), median(ours)];
  return { name, limit, plain: bare, ours: own, unit: 'ms', ratio: own / bare };
}

/** Prints what was measured; the process then fails when anything took longer than it may. */
export function report(comparisons: readonly Comparison[]): void {
  for (const { name, plain, ours, unit, ratio, limit } of comparisons) {
    const sizes = `${ours.toFixed(2)} ${unit}, plain ${plain.toFixed(2)} ${unit}`;
    // A comparison that could not be measured is not fine.
    const isFine = ratio <= limit;
    console.log(
      `${isFine ? 'ok      ' : 'TOO MUCH'} ${name}: ${sizes} = ${ratio.toFixed(2)} (limit ${limit})`,
    );
    if (!isFine) process.exitCode = 1;
  }
}

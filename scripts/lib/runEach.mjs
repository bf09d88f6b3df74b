// Runs tests that take many minutes, two at a time. Each is a process of its own: what they leave in memory adds up.
import { isEnding, runToEnd, startChild } from './children.mjs';
import { bin } from './machine.mjs';

/** Takes `{ name, env, args }` of each run, and tells how it went as soon as it is over. */
export async function runEach(runs) {
  const waiting = [...runs];
  let isFine = true;
  async function runOneAfterAnother() {
    for (let run = waiting.shift(); run && !isEnding(); run = waiting.shift()) {
      const start = Date.now();
      const args = [bin('jest/bin/jest'), '--runInBand', '--forceExit', ...run.args];
      const { exited, output } = startChild(run.name, args, { env: { NODE_ENV: 'test', ...run.env } });
      const isRight = (await exited) === 0;
      if (isEnding()) return;
      const minutes = ((Date.now() - start) / 60_000).toFixed(1);
      console.log(`${isRight ? 'right' : 'WRONG'}: ${run.name}, ${minutes} min`);
      if (!isRight) console.log(output());
      isFine &&= isRight;
    }
  }
  await runToEnd(async () => {
    await Promise.all([runOneAfterAnother(), runOneAfterAnother()]);
    return isFine;
  });
}

/** The seeds from `SEED` on. */
export const seedsFrom = (seed, count) =>
  Array.from({ length: Number(count) }, (_, index) => String(Number(seed) + index));

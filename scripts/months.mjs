// npm run months: a month of each trade on three devices, two months at a time. Each is a process of its own: what they leave in
// memory adds up. `npm run months -- clinic laundry` lives these alone; MONTHS=50 so many of each, SEED=7 begins with that one,
// DAYS=9 and ACTS=20 make them shorter and busier, DIARY=500 tells more of what happened before something was wrong.
import { isEnding, runToEnd, startChild } from './lib/children.mjs';
import { bin } from './lib/machine.mjs';

const { MONTHS = '1', SEED = '1', DAYS = '30', ACTS = '12' } = process.env;
const named = process.argv.slice(2);
const trades = named.length > 0 ? named : ['restaurant', 'hardware', 'clinic', 'laundry', 'agrivet'];
const seeds = Array.from({ length: Number(MONTHS) }, (_, index) => Number(SEED) + index);
const waiting = seeds.flatMap((seed) => trades.map((trade) => ({ trade, seed })));
let isFine = true;

async function liveOneAfterAnother() {
  for (let month = waiting.shift(); month && !isEnding(); month = waiting.shift()) {
    const { trade, seed } = month;
    const start = Date.now();
    const args = [bin('jest/bin/jest'), '--runInBand', '--forceExit', 'services/sync/months.test'];
    const env = { NODE_ENV: 'test', TRADE: trade, SEED: String(seed), DAYS, ACTS };
    const { exited, output } = startChild(`${trade} ${seed}`, args, { env });
    const isRight = (await exited) === 0;
    if (isEnding()) return;
    const minutes = ((Date.now() - start) / 60_000).toFixed(1);
    console.log(`${isRight ? 'right' : 'WRONG'}: ${trade}, seed ${seed}, ${minutes} min`);
    if (!isRight) console.log(output());
    isFine &&= isRight;
  }
}

await runToEnd(async () => {
  await Promise.all([liveOneAfterAnother(), liveOneAfterAnother()]);
  return isFine;
});

// npm run months: a month of each trade on three devices. `npm run months -- clinic laundry` lives these alone; MONTHS=50 so many
// of each, SEED=7 begins with that one, DAYS=9 and ACTS=20 make them shorter and busier, DIARY=500 tells more of what happened
// before something was wrong.
import { runEach, seedsFrom } from './lib/runEach.mjs';

const { MONTHS = '1', SEED = '1', DAYS = '30', ACTS = '12' } = process.env;
const named = process.argv.slice(2);
const trades = named.length > 0 ? named : ['restaurant', 'hardware', 'clinic', 'laundry', 'agrivet'];

await runEach(
  seedsFrom(SEED, MONTHS).flatMap((seed) =>
    trades.map((trade) => ({
      name: `${trade}, seed ${seed}`,
      args: ['services/sync/months.test'],
      env: { TRADE: trade, SEED: seed, DAYS, ACTS },
    })),
  ),
);

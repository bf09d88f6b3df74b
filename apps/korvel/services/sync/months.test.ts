/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { agrivet } from '@/apps/korvel/testing/months/agrivet';
import { clinic } from '@/apps/korvel/testing/months/clinic';
import { hardware } from '@/apps/korvel/testing/months/hardware';
import { laundry } from '@/apps/korvel/testing/months/laundry';
import { liveMonth } from '@/apps/korvel/testing/months/live';
import type { Trade } from '@/apps/korvel/testing/months/month';
import { restaurant } from '@/apps/korvel/testing/months/restaurant';

// A day of a restaurant; `npm run months` lives whole months of every trade.
const { TRADE = 'restaurant', SEED = 1, DAYS = 1, ACTS = 10 } = process.env;
const trades: Readonly<Record<string, Trade>> = { restaurant, hardware, clinic, laundry, agrivet };

test(
  `sales, stock, cash, utang, points and wages agree on three devices: ${TRADE}, seed ${SEED}`,
  async () => {
    const trade = trades[TRADE];
    if (!trade) throw new Error(`Known are ${Object.keys(trades).join(', ')}.`);
    await liveMonth(trade, Number(SEED), { days: Number(DAYS), acts: Number(ACTS) });
  },
  600_000 + Number(DAYS) * 120_000,
);

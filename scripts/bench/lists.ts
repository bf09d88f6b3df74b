import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import type { Lists, ListWork, Trade } from '../../journeys/storagePage/lists';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import type { Comparison } from './compare';

// Measures the lists that offices, clinics and salons look through: after years, against the first week.

declare const lists: Lists;

const MANY = 100_000;
const FEW = 100;
const ROUNDS = 21;
const LIMIT = 1.5;
/** Within half a frame counts as at once, whatever part of it is used. */
const AT_ONCE_MS = 8;
/** The page looks through a month, of which the small office has seen two days. */
const OWN_LIMITS: Readonly<Record<string, number>> = { 'What never stood on the timeline': 3 };

/** Few of these take longer than the turn that a busy machine gives them: the median would tell of the others' work. */
const undisturbed = (times: number[]): number =>
  times.sort((a, b) => a - b)[Math.floor(times.length / 4)] ?? 0;

async function compareTrade(trade: Trade, small: Page, large: Page): Promise<Comparison[]> {
  const read = (page: Page, name: ListWork) => page.evaluate((list) => lists.read(list), name);
  const comparisons: Comparison[] = [];
  for (const name of await small.evaluate((each) => lists.names(each), trade)) {
    const [plain, ours]: [number[], number[]] = [[], []];
    for (let round = 0; round < ROUNDS; round += 1) {
      plain.push(await read(small, name));
      ours.push(await read(large, name));
    }
    const [bare, own] = [undisturbed(plain), undisturbed(ours)];
    comparisons.push({
      name: `${name}: ${MANY} records against ${FEW}`,
      limit: OWN_LIMITS[name] ?? LIMIT,
      plain: bare,
      ours: own,
      unit: 'ms',
      ratio: own / Math.max(bare, AT_ONCE_MS),
    });
  }
  return comparisons;
}

export async function listComparisons(): Promise<Comparison[]> {
  const served = await openStoragePage();
  // A window without a profile keeps its files in memory, and breaks under so many records.
  const profile = mkdtempSync(join(tmpdir(), 'korvel-lists-'));
  const browser = await chromium.launchPersistentContext(profile, { executablePath: process.argv[2] });
  /** Each business gets an address of its own, and so its own file and process. */
  async function open(trade: Trade, count: number): Promise<Page> {
    const page = await browser.newPage();
    await page.goto(served.url.replace(/\/\/[^:/]+/, `//${trade}-${count}.localhost`));
    await page.evaluate(([name, records]) => lists.fill(name, records), [trade, count] as const);
    return page;
  }
  try {
    const [first] = browser.pages();
    await first?.goto(served.url);
    const trades = (await first?.evaluate(() => lists.trades())) ?? [];
    const filled = await Promise.all(
      trades.map(async (trade) => [trade, await open(trade, FEW), await open(trade, MANY)] as const),
    );
    const comparisons: Comparison[] = [];
    for (const [trade, small, large] of filled) {
      comparisons.push(...(await compareTrade(trade, small, large)));
    }
    return comparisons;
  } finally {
    await browser.close();
    rmSync(profile, { recursive: true, force: true });
    served.close();
  }
}

/*
 * Fills two shops with the same 5000 products but with 100 or 100,000 sales, restarts the page
 * before each timed piece of work, and sets the medians of both shops against each other. Each
 * shop has a browser context of its own, which keeps their stored data apart though they share one
 * address.
 */
import type { Browser, Page } from 'playwright-core';
import type { Growth } from '../../journeys/storagePage/growth';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import { type Comparison, median } from './compare';

// The first sales of a morning, when nothing is in memory yet: in a shop of years, against one of last week. And the first
// one after an update that computes something anew in all sales.

declare const growth: Growth;

const SALES = 100_000;
const PRODUCTS = 5000;
const MORNINGS = 5;

async function openShop(browser: Browser, url: string, sales: number): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await page.goto(url);
  await page.evaluate(([first, second]) => growth.fill(first, second), [sales, PRODUCTS] as const);
  return page;
}

/**
 * Reloading drops what the page held in memory but keeps what its context has stored.
 * growth.open() is awaited here, before the work whose time is noted.
 */
async function restart(page: Page) {
  await page.reload();
  await page.evaluate(() => growth.open());
}

export async function startComparisons(browser: Browser): Promise<Comparison[]> {
  const served = await openStoragePage();
  try {
    const [small, large] = await Promise.all([
      openShop(browser, served.url, 100),
      openShop(browser, served.url, SALES),
    ]);
    const compareMornings = async (name: string, limit: number, work: (page: Page) => Promise<number>) => {
      const [plain, ours]: [number[], number[]] = [[], []];
      for (let morning = 0; morning < MORNINGS; morning += 1) {
        // The shops take turns within each round, so a busy spell of the machine is likely to fall
        // on both. A single slow morning among five hardly moves the median.
        for (const [page, times] of [
          [small, plain],
          [large, ours],
        ] as const) {
          await restart(page);
          times.push(await work(page));
        }
      }
      const [bare, own] = [median(plain), median(ours)];
      return { name, limit, plain: bare, ours: own, unit: 'ms', ratio: own / bare };
    };
    const comparisons = [
      await compareMornings(`The first ten sales of a day after ${SALES}, against 100`, 1.5, (page) =>
        page.evaluate(() => growth.sellTen()),
      ),
      await compareMornings(
        `The first sale after an update, with ${SALES} behind it, against 100`,
        2,
        (page) => page.evaluate(() => growth.sellAfterUpdate()),
      ),
    ];
    for (const page of [small, large]) await page.context().close();
    return comparisons;
  } finally {
    served.close();
  }
}

import type { Browser, Page } from 'playwright-core';
import type { Lists, ListWork } from '../../journeys/storagePage/lists';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import { type Comparison, median } from './compare';

// What offices, clinics and salons look through: after years, against the first week.

declare const lists: Lists;

const MANY = 100_000;
const FEW = 100;
const ROUNDS = 15;
const LIMIT = 1.5;
/** The page looks through a month, of which the small office has seen two days. */
const OWN_LIMITS: Readonly<Record<string, number>> = { 'What never stood on the timeline': 3 };

async function open(browser: Browser, url: string, count: number): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await page.goto(url);
  await page.evaluate((records) => lists.fill(records), count);
  return page;
}

export async function listComparisons(browser: Browser): Promise<Comparison[]> {
  const served = await openStoragePage();
  try {
    const [small, large] = await Promise.all([
      open(browser, served.url, FEW),
      open(browser, served.url, MANY),
    ]);
    const read = (page: Page, name: ListWork) => page.evaluate((list) => lists.read(list), name);
    const comparisons: Comparison[] = [];
    for (const name of await small.evaluate(() => lists.names())) {
      const [plain, ours]: [number[], number[]] = [[], []];
      for (let round = 0; round < ROUNDS; round += 1) {
        plain.push(await read(small, name));
        ours.push(await read(large, name));
      }
      const [bare, own] = [median(plain), median(ours)];
      const title = `${name}: ${MANY} records against ${FEW}`;
      comparisons.push({
        name: title,
        limit: OWN_LIMITS[name] ?? LIMIT,
        plain: bare,
        ours: own,
        unit: 'ms',
        ratio: own / bare,
      });
    }
    for (const page of [small, large]) await page.context().close();
    return comparisons;
  } finally {
    served.close();
  }
}

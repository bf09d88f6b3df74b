import type { Browser, Page } from 'playwright-core';
import type { Growth } from '../../journeys/storagePage/growth';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import { type Comparison, compare } from './compare';

// The day's work at a till that has sold for years, against a till of last week.

declare const growth: Growth;

const SALES = 100_000;
const PRODUCTS = 50_000;
const LIMIT = 1.5;
/** A search finds records all over the file, where the small shop has everything in memory. */
const OWN_LIMITS: Readonly<Record<string, number>> = { 'Searching the sales': 4 };
/** The whole file passes through memory, which holds most of the small shop's and little of the large one's. */
const BACKUP_LIMIT = 2;

async function openShop(browser: Browser, url: string, sales: number, products: number): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  await page.goto(url);
  await page.evaluate(([saleCount, productCount]) => growth.fill(saleCount, productCount), [
    sales,
    products,
  ] as const);
  return page;
}

const works = {
  'Settling a sale of three lines': (page: Page) => page.evaluate(() => growth.settle()),
  'Finding a receipt by its number': (page: Page, round: number) =>
    page.evaluate((index) => growth.findReceipt(index), round % 100),
  'The newest page of sales': (page: Page) => page.evaluate(() => growth.firstPage()),
  'Searching the sales': (page: Page, round: number) =>
    page.evaluate((index) => growth.search(index), round % 100),
  'Summing a day': (page: Page) => page.evaluate(() => growth.sumDay()),
  'The figures of Home': (page: Page) => page.evaluate(() => growth.home()),
  'The figures of a year': (page: Page) => page.evaluate(() => growth.yearOfFigures()),
  'The open orders': (page: Page) => page.evaluate(() => growth.openOrders()),
  'Searching for a product': (page: Page) => page.evaluate(() => growth.findProducts()),
  'Scanning a code': (page: Page, round: number) => page.evaluate((index) => growth.scan(index), round % 100),
};

export async function growthComparisons(browser: Browser): Promise<Comparison[]> {
  const served = await openStoragePage();
  try {
    const small = await openShop(browser, served.url, 100, 100);
    const large = await openShop(browser, served.url, SALES, PRODUCTS);
    const comparisons: Comparison[] = [];
    for (const [name, work] of Object.entries(works)) {
      comparisons.push(
        await compare(`${name} among ${SALES} sales and ${PRODUCTS} products, against 100`, {
          limit: OWN_LIMITS[name] ?? LIMIT,
          plain: (round) => work(small, round),
          ours: (round) => work(large, round),
        }),
      );
    }
    // A first, small backup costs something before its first record, which would hide what the records cost.
    await small.evaluate(() => growth.fill(10_000, 5000));
    const [plain, ours] = [
      await small.evaluate(() => growth.startAgainFromBackup()),
      await large.evaluate(() => growth.startAgainFromBackup()),
    ];
    const name = `Backing up and restoring 1,000 records of ${SALES} sales, against 10000`;
    comparisons.push({ name, limit: BACKUP_LIMIT, plain, ours, unit: 'ms', ratio: ours / plain });
    for (const page of [small, large]) await page.context().close();
    return comparisons;
  } finally {
    served.close();
  }
}

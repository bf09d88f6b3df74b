/*
 * Fills two shops, one small and one large, in pages of the same served address, then times the
 * same actions in both. Each action goes through page.evaluate to the global stock object that
 * lives in the page. For compare, the small shop is the plain side and the large one is ours, so
 * what is measured is how the work grows with the size of the shop.
 */
import type { Browser, Page } from 'playwright-core';
import { openStoragePage } from '../../journeys/storagePage/openStoragePage';
import type { Stock } from '../../journeys/storagePage/stock';
import { type Comparison, compare } from './compare';

// Measures what somebody does with the stock of a shop that has moved a million times, against one of 500
// products.

declare const stock: Stock;

const ITEMS = 50_000;
const MOVEMENTS = 1_000_000;
const LIMIT = 1.5;

async function openShop(browser: Browser, url: string, items: number, movements: number): Promise<Page> {
  // A context of its own keeps this shop's browser storage apart from the other's, though both
  // have the same address.
  const page = await (await browser.newContext()).newPage();
  await page.goto(url);
  // The function runs in the page and cannot see these variables, so the numbers travel as an
  // argument.
  const counted = await page.evaluate(([first, second]) => stock.fill(first, second), [
    items,
    movements,
  ] as const);
  if (counted !== movements) throw new Error(`${counted} movements in place of ${movements}.`);
  return page;
}

const works = {
  'Opening the list': (page: Page) => page.evaluate(() => stock.openList()),
  'One movement of a sale': (page: Page) => page.evaluate(() => stock.moveOne()),
  'Finding what has no cost': (page: Page) => page.evaluate(() => stock.findUncosted()),
  'A new price for 20 products': (page: Page) => page.evaluate(() => stock.changePrices()),
  'Counting what is low': (page: Page) => page.evaluate(() => stock.countLow()),
};

export async function stockComparisons(browser: Browser): Promise<Comparison[]> {
  const served = await openStoragePage();
  try {
    const small = await openShop(browser, served.url, 500, 10_000);
    const large = await openShop(browser, served.url, ITEMS, MOVEMENTS);
    const comparisons: Comparison[] = [];
    for (const [name, work] of Object.entries(works)) {
      comparisons.push(
        await compare(`${name} among ${ITEMS} products and ${MOVEMENTS} movements, against 500`, {
          limit: LIMIT,
          plain: () => work(small),
          ours: () => work(large),
        }),
      );
    }
    for (const page of [small, large]) await page.context().close();
    return comparisons;
  } finally {
    // Runs also when a shop fails to fill or a comparison throws.
    served.close();
  }
}

/*
 * Sells on a till that is offline from its setup on, then kills the page at three moments after a
 * sale is confirmed. After each crash a new page shows either the sale, with the stock one lower,
 * or the cart as it was. The variables left and sold carry the outcome from round to round, and
 * the last receipt number proves that nothing was counted twice or skipped.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { appKept } from './steps/appKept';
import { look } from './steps/look';
import { scan } from './steps/scan';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A till without a network sells what is scanned, and dies while it does: the sale is there once, or the cart is';
export const cloud = false;

const STOCK = 40;
const CODE = '4801234567890';

const tileOf = (page: Page) => page.getByRole('button', { name: 'Add Pandesal to cart' });
/**
 * Reads the stock off the tile: "40 pcs" gives 40. Text without such a number gives NaN, which
 * equals no expected stock, so a wait goes on and an assertion fails.
 */
const stockOf = async (page: Page) => Number(/(\d+) pcs/.exec(await tileOf(page).innerText())?.[1]);

/**
 * Stops short of completing the sale and hands back the button, so that the caller decides what
 * happens before the tap.
 */
async function charge(page: Page) {
  await page.getByRole('button', { name: /^Charge ₱/ }).tap();
  const complete = page.getByRole('button', { name: 'Complete Sale' });
  await complete.waitFor();
  await look(page);
  return complete;
}

export async function run({ openOwnBrowser, baseUrl }: StoryContext): Promise<void> {
  const browser = await openOwnBrowser(englishPhone);
  let page = await browser.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  // The app's files must be kept in the browser before the network goes, as each later goto has to
  // open without it.
  await appKept(page);
  await browser.setOffline(true);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Panaderya ni Ana' });

  // Nobody knows the first thing that is scanned: it is added, and sold with the next scans.
  await page.goto(`${baseUrl}/korvel/pos`);
  await page.getByLabel('Scan or search').waitFor();
  await scan(page, CODE);
  await page.getByRole('button', { name: 'Add product', exact: true }).tap();
  await page.getByLabel('Product Name').fill('Pandesal');
  await page.getByLabel('Retail Price').fill('4');
  await page.getByLabel('Opening Stock').fill(String(STOCK));
  await page.getByRole('button', { name: 'Save product' }).click();
  await page.getByRole('button', { name: 'Charge ₱4.00' }).waitFor();
  await scan(page, CODE);
  const firstComplete = await charge(page);
  // With the focus in the amount, the scanned digits could land there. Instead the third piece
  // must join the cart, and the amount follow it: 3 × ₱4 is 12.00.
  await page.getByLabel('Amount Received').click();
  await scan(page, CODE);
  await page.getByText('To pay: ₱12.00').waitFor();
  assert.equal(await page.getByLabel('Amount Received').inputValue(), '12.00');
  await firstComplete.tap();
  await page.getByText(/^RCP-.*-0001$/).waitFor();
  await look(page);
  await page.getByRole('button', { name: 'New Sale', exact: true }).tap();
  await until('the stock has gone down', async () => (await stockOf(page)) === STOCK - 3);

  let sold = 1;
  let left = STOCK - 3;
  // Milliseconds between the click and the crash, to hit the saving of the sale at different
  // points.
  for (const delay of [0, 40, 150]) {
    const cart = page.getByRole('button', { name: /^Cart \(\d/ });
    // A cart that came back from the round before is sold now; an empty one gets one piece. So
    // each round sells exactly one.
    if ((await cart.innerText()) === 'Cart (0)') await tileOf(page).tap();
    const complete = await charge(page);
    const cdp = await browser.newCDPSession(page);
    // Clicks inside the page, which returns as soon as the handlers have run, so the delay counts
    // from there.
    await complete.evaluate((button: HTMLElement) => button.click());
    await new Promise((resolve) => setTimeout(resolve, delay));
    // Like a phone that ends an app: nothing in the page hears of it.
    void cdp.send('Page.crash').catch(() => undefined);
    const crashed = page;
    // Opened before the crashed page is closed, so the browser is never left without a page.
    page = await browser.newPage();
    await crashed.close();
    await page.goto(`${baseUrl}/korvel/pos`);
    await tileOf(page).waitFor();
    // Whatever comes back has come within this time.
    await page.waitForTimeout(1500);
    const isCartThere = (await page.getByRole('button', { name: /^Cart \(\d/ }).innerText()) === 'Cart (1)';
    // With 37 left, a cart that is there means 37 still and an empty one means 36. Any other pair
    // is a sale lost or made twice.
    assert.equal(await stockOf(page), isCartThere ? left : left - 1, `after ${delay} ms`);
    if (isCartThere) continue;
    left -= 1;
    sold += 1;
  }

  const isEmpty = (await page.getByRole('button', { name: /^Cart \(\d/ }).innerText()) === 'Cart (0)';
  if (isEmpty) await tileOf(page).tap();
  await (await charge(page)).tap();
  // The number follows the sales that went through: 0005 if all three survived their crash, 0002
  // if none did.
  await page.getByText(new RegExp(`^RCP-.*-${String(sold + 1).padStart(4, '0')}$`)).waitFor();
}

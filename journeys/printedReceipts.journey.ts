/*
 * Sells one product with the browser as its printer and reads the text that would have gone on
 * paper. A function exposed to the page collects each printout in `papers`, which lives in Node
 * and so outlasts every page load. The steps build on each other: the business, the choice of
 * printer and the product come before the sale, and the sale before its receipt can be printed
 * again.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'A till in a browser prints each receipt once, and an earlier one when it is asked for';
export const cloud = false;

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const till = await browser.newContext(englishPhone);
  const papers: string[] = [];
  await till.exposeFunction('keepPaper', (text: string) => papers.push(text));
  // The browser's own dialog, in every frame.
  await till.addInitScript(() => {
    const page = globalThis as typeof globalThis & { keepPaper(text: string): void };
    // The text is taken at the moment of printing. `textContent` keeps the line breaks in it,
    // which the patterns with `^` and `$` below need.
    page.print = () => page.keepPaper(document.body.textContent);
  });
  const page = await till.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Panaderya ni Aling Peña' });

  await page.goto(`${baseUrl}/korvel/accessories`);
  await page.getByRole('radio', { name: /^Browser Print/ }).tap();
  // Waits until the choice shows as checked, because the next step leaves this page at once.
  await page.getByRole('radio', { name: /^Browser Print/, checked: true }).waitFor();

  await page.goto(`${baseUrl}/korvel/inventory`);
  await page.getByRole('button', { name: 'Add product', exact: true }).tap();
  await page.getByLabel('Product Name').fill('Pandesal');
  await page.getByLabel('Retail Price').fill('4');
  await page.getByLabel('Opening Stock').fill('40');
  await page.getByRole('button', { name: 'Save product' }).click();
  await page.getByText('Pandesal', { exact: true }).waitFor();
  // The wait starts before the taps that cause the download; an event that came first would be
  // missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Export data' }).tap();
  await page.getByText('PDF report').tap();
  // Read as latin1, each byte becomes one character, so a binary file can be matched by its first
  // bytes.
  assert.match(await readFile(await (await download).path(), 'latin1'), /^%PDF-/);
  await page.goto(`${baseUrl}/korvel/pos`);
  await page.getByRole('button', { name: 'Add Pandesal to cart' }).tap();
  await page.getByRole('button', { name: 'Charge ₱4.00' }).tap();
  await page.getByRole('button', { name: '+50', exact: true }).tap();
  await page.getByRole('button', { name: 'Complete Sale' }).tap();
  await page.getByText(/^RCP-.*-0001$/).waitFor();
  await until('the receipt is printed', async () => papers.length > 0);
  const [receipt = ''] = papers;
  assert.match(receipt, /Panaderya ni\s+Aling Peña/);
  assert.match(receipt, /^TOTAL +PHP 4\.00$/m);
  // 50 handed over for 4.00 leaves 46.00.
  assert.match(receipt, /^Change +PHP 46\.00$/m);

  await page.goto(`${baseUrl}/korvel/receipts`);
  await page.getByText('#0001').tap();
  await page.getByRole('button', { name: 'Print again' }).tap();
  await until('it is printed again', async () => papers.length > 1);
  // The wait above would also end with three papers. Exactly two means that the sale printed one
  // and the second request one more.
  assert.equal(papers.length, 2);
  assert.match(papers[1] ?? '', /^Change +PHP 46\.00$/m);
  await till.close();
}

import type { Browser, Page } from 'playwright-core';
import { buildWeb } from '../lib/webBuild.mjs';
import { serveWeb } from '../lib/webServer.mjs';
import { type Comparison, median } from './compare';

// Measures how long a supplier of feeds and pumps waits on a cheap tablet that has 5,000 quotations, their
// papers and 20,000 goods, against one that has 50.

const MANY = 5000;
const FEW = 50;
const ROUNDS = 5;
const LIMIT = 1.5;
const SLOWER = 4;
/** Between two steps, as a hand takes it: what a page still counts belongs to the step that opened it. */
const PAUSE_MS = 1500;
const tablet = { width: 800, height: 1280 };

/** Each step presses or types something, and waits for the text that it brings. */
const steps: ReadonlyArray<readonly [name: string, act: (page: Page) => Promise<unknown>, seen: string]> = [
  ['The quotations', (page) => open(page, 'Quotations'), 'Abar Hog Raisers'],
  ['A quotation by its number', (page) => lookFor(page, 'q-000042'), 'Total: 1'],
  ['One quotation', (page) => textIn(page, 'Kuya Boyet Santos').click(), 'The ducks were sold'],
  ['The goods', (page) => open(page, 'Inventory'), 'Ammonium Sulfate 21-0-0 50 kg'],
  ['One of the goods by its code', (page) => lookFor(page, 'agv-000100'), 'Total: 1'],
  ['The customers', (page) => open(page, 'Customers'), 'Abar Hog Raisers'],
  ['A customer of hundreds of quotations', (page) => textIn(page, 'Abar Hog Raisers').click(), 'On account'],
];

const textIn = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).first();
const lookFor = (page: Page, text: string) =>
  page.getByRole('searchbox').filter({ visible: true }).first().fill(text);

async function open(page: Page, name: string) {
  const close = page.getByRole('button', { name: 'Close quotation' });
  if (await close.isVisible()) await close.click();
  await page.getByRole('button', { name, exact: true }).filter({ visible: true }).first().click();
}

async function fill(browser: Browser, url: string, quotations: number): Promise<Page> {
  const page = await (await browser.newContext({ locale: 'en-PH', viewport: tablet })).newPage();
  await page.goto(`${url}/dev-seed?vertical=duvozoz&quotations=${quotations}`);
  await page.getByTestId('seeded').waitFor({ timeout: 900_000 });
  await page.goto('about:blank');
  return page;
}

async function lookAround(page: Page, url: string): Promise<number[]> {
  await page.goto(`${url}/korvel/dashboard`);
  await textIn(page, 'Sales today').waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const took: number[] = [];
  for (const [, act, seen] of steps) {
    const start = performance.now();
    await act(page);
    await textIn(page, seen).waitFor();
    took.push(performance.now() - start);
    await page.waitForTimeout(PAUSE_MS);
  }
  await session.detach();
  return took;
}

export async function farmComparisons(browser: Browser): Promise<Comparison[]> {
  // Only a development build fills a shop; what people use then reads it at the same address.
  const filling = await serveWeb({ folder: await buildWeb({ development: true }) });
  const { port } = new URL(filling.url);
  const farms = await Promise.all([fill(browser, filling.url, FEW), fill(browser, filling.url, MANY)]);
  filling.close();
  const app = await serveWeb({ folder: await buildWeb(), port: Number(port) });
  try {
    const rounds: number[][][] = [[], []];
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const [index, page] of farms.entries()) rounds[index]?.push(await lookAround(page, app.url));
    }
    return steps.map(([name], place) => {
      const [plain = 0, ours = 0] = rounds.map((times) => median(times.map((took) => took[place] ?? 0)));
      const title = `${name}, of ${MANY} quotations and ${MANY * 4} goods, against ${FEW}`;
      return { name: title, limit: LIMIT, plain, ours, unit: 'ms', ratio: ours / plain };
    });
  } finally {
    for (const page of farms) await page.context().close();
    app.close();
  }
}

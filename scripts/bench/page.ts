// The sale screen on a slow phone that has nothing of the app yet, against a page of the same router that only says a word.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, BrowserContext } from 'playwright-core';
import { bin, cacheFolder, root, run } from '../lib/machine.mjs';
import { buildWeb } from '../lib/webBuild.mjs';
import { serveWeb } from '../lib/webServer.mjs';
import type { Comparison } from './compare';

const ROUNDS = 5;

/** A cheap phone on a provincial line. */
const SLOWER = 6;
const LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };

async function buildBarePage(): Promise<string> {
  const folder = join(cacheFolder, 'web-bare');
  if (existsSync(join(folder, 'index.html'))) return folder;
  const code = await run(
    process.execPath,
    [bin('expo/bin/cli'), 'export', '--platform', 'web', '--output-dir', folder],
    { cwd: join(root, 'scripts/bench/bare'), env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' } },
  );
  if (code !== 0) throw new Error('The bare page could not be built.');
  return folder;
}

const median = (values: number[]) =>
  values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

/** Opens a page in a context that holds its data but no cached file, and waits until its text can be read. */
async function open(context: BrowserContext, url: string, text: string) {
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Network.setCacheDisabled', { cacheDisabled: true });
  await session.send('Network.setBypassServiceWorker', { bypass: true });
  await session.send('Network.emulateNetworkConditions', LINE);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  await page.goto(url, { waitUntil: 'commit' });
  const found = await page.waitForFunction(
    // biome-ignore lint/performance/useDomNodeTextContent: only text that can be seen counts.
    (wanted) => (document.body?.innerText.includes(wanted) ? performance.now() : false),
    text,
    { polling: 'raf', timeout: 120_000 },
  );
  const time = Number(await found.jsonValue());
  const bytes = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .filter((entry) => entry.name.includes('.js'))
      .reduce((sum, entry) => sum + (entry as PerformanceResourceTiming).decodedBodySize, 0),
  );
  await page.close();
  return { time, bytes };
}

export async function pageComparisons(browser: Browser): Promise<Comparison[]> {
  const barePage = await serveWeb({ folder: await buildBarePage() });
  const app = await serveWeb({ folder: await buildWeb() });
  const context = await browser.newContext({ locale: 'en-PH' });
  try {
    const owner = await context.newPage();
    await owner.goto(`${app.url}/korvel/onboarding`);
    await owner.getByText('English', { exact: true }).click();
    await owner.getByLabel('Choose Pondro').click();
    await owner.getByRole('button', { name: 'Continue' }).click();
    await owner.getByRole('textbox').nth(0).fill('Ana Cruz');
    await owner.getByRole('textbox').nth(1).fill('Kape ni Ana');
    await owner.getByRole('button', { name: 'Create my business' }).click();
    await owner.waitForURL('**/korvel/dashboard');
    await owner.getByText('Kape ni Ana').first().waitFor({ state: 'attached' });
    await owner.close();

    const plain: Array<{ time: number; bytes: number }> = [];
    const ours: Array<{ time: number; bytes: number }> = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      plain.push(await open(context, barePage.url, 'Bare page'));
      ours.push(await open(context, `${app.url}/korvel/pos`, 'Add your first dish'));
    }
    const of = (
      name: string,
      limit: number,
      unit: string,
      take: (one: { time: number; bytes: number }) => number,
    ) => {
      const [bare, own] = [median(plain.map(take)), median(ours.map(take))];
      return { name, limit, unit, plain: bare, ours: own, ratio: own / bare };
    };
    return [
      of('The sale screen on a slow phone', 1.8, 'ms', ({ time }) => time),
      of('JavaScript loaded for it', 1.6, 'KB', ({ bytes }) => bytes / 1024),
    ];
  } finally {
    await context.close();
    barePage.close();
    app.close();
  }
}

// The sale screen on a slow phone that has nothing of the app yet, against a page of the same router that only says a word.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, BrowserContext, Page } from 'playwright-core';
import { appKept } from '../../journeys/steps/appKept';
import { bin, cacheFolder, root, run } from '../lib/machine.mjs';
import { buildWeb } from '../lib/webBuild.mjs';
import { serveWeb } from '../lib/webServer.mjs';
import type { Comparison } from './compare';
import { openSlowLine } from './slowLine';

const ROUNDS = 3;

/** How long a second visit may take. */
const SECOND_MS = 3000;

/** Nobody types on it without its screen's own keyboard, which the till leaves closed. */
const PHONE = { viewport: { width: 390, height: 800 }, hasTouch: true, isMobile: true };

/** How much longer a cheap phone takes for the same code. */
const SLOWER = 6;

/** Runs in a page: how long code like an app's own keeps it busy, on average. */
function busyFor(times: number): number {
  const start = performance.now();
  for (let time = 0; time < times; time += 1) {
    const words = new Map<string, object[]>();
    for (let index = 0; index < 20_000; index += 1) {
      const key = `${index % 997}-${(index * 7919) % 1013}`;
      words.set(key, [...(words.get(key) ?? []).slice(-3), { index, text: key.toUpperCase() }]);
    }
    JSON.parse(JSON.stringify([...words]));
  }
  return (performance.now() - start) / times;
}

/**
 * Browsers slow a page down by more than they are asked for, by half as much again on some machines, and not evenly. Answers what
 * to ask for, so that code takes as many times longer as it does on the phone.
 */
async function findSlowing(context: BrowserContext): Promise<number> {
  let plain = 0;
  let slowed = 0;
  const busyAt = async (rate: number) => {
    const page = await context.newPage();
    await page.evaluate(busyFor, 4);
    await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate });
    const time = await page.evaluate(busyFor, 6);
    await page.close();
    return time;
  };
  for (let round = 0; round < 8; round += 1) {
    plain += await busyAt(1);
    slowed += await busyAt(SLOWER);
  }
  return Math.max(1, (SLOWER * SLOWER * plain) / slowed);
}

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

/** What Playwright keeps to itself: its own line to the browser for a page. */
interface OwnLine {
  _connection: {
    toImpl(page: Page): {
      delegate: {
        _mainFrameSession: { _client: { send(method: string, params: object): Promise<unknown> } };
      };
    };
  };
}

/**
 * Playwright has the browser note on which line each error was made, React's own at every start among them. For that the page
 * reads most of its code again: a quarter of a second on a slow phone, which nobody has who isn't measured.
 */
async function noteNoLines(page: Page) {
  const { _mainFrameSession } = (page as unknown as OwnLine)._connection.toImpl(page).delegate;
  await _mainFrameSession._client.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 });
}

const median = (values: number[]) =>
  values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

type SlowLine = Awaited<ReturnType<typeof openSlowLine>>;

/** Opens a page in a context that holds its data and, on a first visit, no file; waits until its text can be read. */
async function open(
  context: BrowserContext,
  { url, line }: SlowLine,
  { path, text, slowing, isFirst = true }: { path: string; text: string; slowing: number; isFirst?: boolean },
) {
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  if (isFirst) {
    await page.goto(`${url}/manifest.webmanifest`);
    await page.evaluate(async () => {
      for (const worker of await navigator.serviceWorker.getRegistrations()) await worker.unregister();
      for (const name of await caches.keys()) await caches.delete(name);
    });
    await session.send('Network.enable');
    await session.send('Network.clearBrowserCache');
  }
  await noteNoLines(page);
  // Whatever measures takes its time from the slow page, too: this is as little as tells when the text stands there.
  await session.send('Page.enable');
  const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', {
    source: `whenRead = new Promise((tell) => {
      const look = () => {
        if (!document.body?.textContent.includes(${JSON.stringify(text)})) return;
        clearInterval(looking);
        requestAnimationFrame(() => setTimeout(() => tell(performance.now())));
      };
      const looking = setInterval(look, 20);
    })`,
  });
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowing });
  Object.assign(line, { isSlow: true, bytes: 0 });
  await page.goto(url + path, { waitUntil: 'commit' });
  const { result } = await session.send('Runtime.evaluate', { expression: 'whenRead', awaitPromise: true });
  const time = Number(result.value);
  await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier });
  const { bytes } = line;
  line.isSlow = false;
  return { page, time, bytes };
}

export async function pageComparisons(browser: Browser): Promise<Comparison[]> {
  const barePage = await serveWeb({ folder: await buildBarePage() });
  const app = await serveWeb({ folder: await buildWeb() });
  const bareLine = await openSlowLine(barePage.url);
  const line = await openSlowLine(app.url);
  const context = await browser.newContext({ locale: 'en-PH', ...PHONE });
  try {
    const owner = await context.newPage();
    await owner.goto(`${line.url}/korvel/onboarding`);
    await owner.getByText('English', { exact: true }).click();
    await owner.getByLabel('Choose Pondro').click();
    await owner.getByRole('button', { name: 'Continue' }).click();
    await owner.getByRole('textbox').nth(0).fill('Ana Cruz');
    await owner.getByRole('textbox').nth(1).fill('Kape ni Ana');
    await owner.getByRole('button', { name: 'Create my business' }).click();
    await owner.waitForURL('**/korvel/dashboard');
    await owner.getByText('Kape ni Ana').first().waitFor({ state: 'attached' });
    await owner.close();

    const slowing = await findSlowing(context);
    const openTill = (isFirst: boolean) =>
      open(context, line, { path: '/korvel/pos', text: 'Add your first dish', slowing, isFirst });
    type Visit = { time: number; bytes: number };
    const plain: Visit[] = [];
    const first: Visit[] = [];
    const second: Visit[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      const bare = await open(context, bareLine, { path: '/', text: 'Bare page', slowing });
      await bare.page.close();
      plain.push(bare);
      const till = await openTill(true);
      first.push(till);
      await appKept(till.page);
      await till.page.close();
      const again = await openTill(false);
      await again.page.close();
      second.push(again);
    }
    const of = (
      name: string,
      limit: number,
      unit: string,
      take: (one: { time: number; bytes: number }) => number,
    ) => {
      const [bare, own] = [median(plain.map(take)), median(first.map(take))];
      return { name, limit, unit, plain: bare, ours: own, ratio: own / bare };
    };
    const secondTime = median(second.map(({ time }) => time));
    return [
      of('The sale screen on a slow phone', 3.5, 'ms', ({ time }) => time),
      of('What came over the line for it', 6, 'KB', ({ bytes }) => bytes / 1024),
      {
        name: 'The sale screen on a second visit, against three seconds',
        limit: 1,
        unit: 'ms',
        plain: SECOND_MS,
        ours: secondTime,
        ratio: secondTime / SECOND_MS,
      },
    ];
  } finally {
    await context.close();
    for (const server of [bareLine, line, barePage, app]) server.close();
  }
}

// Runs the browser stories: whole roads through the app in a real browser, against a cloud of their own.
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { type BrowserContext, chromium } from 'playwright-core';
import { stopChildren, stopOnSignals } from '../scripts/lib/children.mjs';
import { startCloud } from '../scripts/lib/localCloud.mjs';
import { cacheFolder, freePort } from '../scripts/lib/machine.mjs';
import { buildWeb } from '../scripts/lib/webBuild.mjs';
import { serveWeb } from '../scripts/lib/webServer.mjs';
import { runFolder } from './runFolder';
import type { Story, StoryContext } from './story';

const together = 3;
const timeLimit = 180_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { browser: { type: 'string' }, report: { type: 'string' }, show: { type: 'boolean' } },
});

const app = join(runFolder, 'app');

async function runStory(story: Story, file: string, browserPath: string): Promise<string | null> {
  const browser = await chromium.launch({ executablePath: browserPath, headless: !values.show });
  const cloud =
    story.cloud === false
      ? null
      : await startCloud({ port: await freePort(), announcement: join(runFolder, `cloud-${file}.json`) });
  const port = await freePort();
  const server = await serveWeb({
    folder: app,
    port,
    host: '127.0.0.1',
    settings: cloud ? { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey } : {},
  });
  const profile = mkdtempSync(join(runFolder, 'profile-'));
  let ownBrowser: BrowserContext | undefined;
  const context: StoryContext = {
    browser,
    async openOwnBrowser(options) {
      ownBrowser = await chromium.launchPersistentContext(profile, {
        executablePath: browserPath,
        headless: !values.show,
        ...options,
      });
      return ownBrowser;
    },
    baseUrl: `http://localhost:${port}`,
    cloud: cloud ? { url: cloud.url, anonKey: cloud.anonKey, controlUrl: cloud.controlUrl } : null,
  };
  let timer: NodeJS.Timeout | undefined;
  try {
    await Promise.race([
      story.run(context),
      new Promise((_, reject) => {
        timer = setTimeout(() => reject(new Error(`not finished after ${timeLimit / 1000} s`)), timeLimit);
      }),
    ]);
    return null;
  } catch (error) {
    const folder = join(cacheFolder, 'journeys');
    mkdirSync(folder, { recursive: true });
    const contexts = ownBrowser ? [...browser.contexts(), ownBrowser] : browser.contexts();
    const pages = contexts.flatMap((each) => each.pages());
    await Promise.all(
      pages.map((page, index) =>
        page
          .screenshot({ path: join(folder, `${file}-${index + 1}.png`), timeout: 5000 })
          .catch(() => undefined),
      ),
    );
    return `${error instanceof Error ? (error.stack ?? error.message) : String(error)}\nPictures of the ${pages.length} open pages: .cache/journeys/${file}-*.png`;
  } finally {
    clearTimeout(timer);
    await Promise.allSettled([browser.close(), ownBrowser?.close()]);
    rmSync(profile, { recursive: true, force: true });
    server.closeAllConnections();
    server.close();
    cloud?.process.child.kill('SIGTERM');
  }
}

async function main() {
  stopOnSignals();
  const browserPath = values.browser;
  if (!browserPath) throw new Error('Name the browser: --browser /path/to/chromium');
  cpSync(await buildWeb(), app, { recursive: true });
  const files = readdirSync(__dirname)
    .filter((name) => name.endsWith('.journey.ts'))
    .filter((name) => positionals.length === 0 || positionals.some((word) => name.includes(word)))
    .map((name) => name.replace('.journey.ts', ''));
  const waiting = [...files];
  let passed = 0;
  let failed = 0;
  const work = async () => {
    for (let file = waiting.shift(); file; file = waiting.shift()) {
      const start = Date.now();
      const story = (await import(`./${file}.journey`)) as Story;
      const problem = await runStory(story, file, browserPath);
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      if (problem) failed += 1;
      else passed += 1;
      console.log(`${problem ? '✗' : '✓'} ${story.name} (${seconds} s)${problem ? `\n${problem}` : ''}`);
    }
  };
  await Promise.all(Array.from({ length: together }, work));
  if (values.report) writeFileSync(values.report, JSON.stringify({ passed, failed, skipped: 0 }));
  await stopChildren();
  process.exit(failed ? 1 : 0);
}

main().catch(async (error) => {
  console.error(error);
  await stopChildren();
  process.exit(1);
});

// Runs the browser stories: whole roads through the app in a real browser, against a cloud of their own.
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { type BrowserContext, chromium } from 'playwright-core';
import { runToEnd } from '../scripts/lib/children.mjs';
import { startCloud } from '../scripts/lib/localCloud.mjs';
import { cacheFolder } from '../scripts/lib/machine.mjs';
import { buildWeb } from '../scripts/lib/webBuild.mjs';
import { serveWeb } from '../scripts/lib/webServer.mjs';
import { runFolder } from './runFolder';
import type { Story, StoryContext } from './story';

/**
 * How many stories run at the same time, each with a browser and a web server of its own.
 */
const together = 3;
/** Ends a story that hangs without saying so. A long one takes minutes on a busy machine. */
const timeLimit = 900_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { browser: { type: 'string' }, report: { type: 'string' }, show: { type: 'boolean' } },
});

const appFolder = join(runFolder, 'app');

interface Run {
  story: Story;
  part?: string;
  /** Its files and pictures go by this. */
  id: string;
}

/**
 * Runs one story and resolves to null if it passed, or to the text of its problem. What fails
 * inside the `try` is returned rather than thrown, so the worker that called it goes on to the
 * next story.
 */
async function runStory({ story, part, id }: Run, browserPath: string): Promise<string | null> {
  const profile = mkdtempSync(join(runFolder, 'profile-'));
  // Each thing is added once it has started, so a failure halfway through still closes whatever
  // was opened before it.
  const closing: Array<() => unknown> = [];
  const contexts: BrowserContext[] = [];
  let timer: NodeJS.Timeout | undefined;
  try {
    const browser = await chromium.launch({ executablePath: browserPath, headless: !values.show });
    closing.push(() => browser.close());
    // Stories open contexts themselves, so they are gathered from the browser's event for the
    // pictures of a failure. A persistent context belongs to another browser and is added by hand.
    browser.on('context', (context) => contexts.push(context));
    const cloud =
      story.cloud === false ? null : await startCloud({ announcement: join(runFolder, `cloud-${id}.json`) });
    closing.push(() => cloud?.process.child.kill('SIGTERM'));
    const app = await serveWeb({
      folder: appFolder,
      settings: cloud ? { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey } : {},
    });
    closing.push(app.close);
    const context: StoryContext = {
      browser,
      async openOwnBrowser(options) {
        // Every call within a run gets the same profile folder, so a story can close this browser,
        // open it again and find what it had stored on disk.
        const own = await chromium.launchPersistentContext(profile, {
          executablePath: browserPath,
          headless: !values.show,
          ...options,
        });
        closing.push(() => own.close());
        contexts.push(own);
        return own;
      },
      baseUrl: app.url,
      cloud: cloud ? { url: cloud.url, anonKey: cloud.anonKey, controlUrl: cloud.controlUrl } : null,
    };
    // Losing the race doesn't stop the story's own code. It only ends the wait, here after 900 s,
    // and the `finally` then closes the browser under it.
    await Promise.race([
      story.run(context, part),
      new Promise((_, reject) => {
        timer = setTimeout(() => reject(new Error(`not finished after ${timeLimit / 1000} s`)), timeLimit);
      }),
    ]);
    return null;
  } catch (error) {
    const folder = join(cacheFolder, 'journeys');
    mkdirSync(folder, { recursive: true });
    // The pictures must be taken here, before the `finally` closes the pages. A page that can't be
    // drawn within five seconds goes without one, and the story's own error is still reported.
    const pages = contexts.flatMap((each) => each.pages());
    await Promise.all(
      pages.map((page, index) =>
        page
          .screenshot({ path: join(folder, `${id}-${index + 1}.png`), timeout: 5000 })
          .catch(() => undefined),
      ),
    );
    return `${error instanceof Error ? (error.stack ?? error.message) : String(error)}\nPictures of the ${pages.length} open pages: .cache/journeys/${id}-*.png`;
  } finally {
    clearTimeout(timer);
    // The async wrapper turns a closer that throws at once into a rejected promise, so one that
    // fails can't keep the others from running. The profile goes last, when its browser has been
    // closed.
    await Promise.allSettled(closing.map(async (close) => close()));
    rmSync(profile, { recursive: true, force: true });
  }
}

async function main() {
  const browserPath = values.browser;
  if (!browserPath) throw new Error('Name the browser: --browser /path/to/chromium');
  cpSync(await buildWeb(), appFolder, { recursive: true });
  // Words on the command line choose stories by part of the file name, and one match is enough.
  // Case counts: `records` finds records.journey.ts, but `receipts` doesn't find
  // printedReceipts.journey.ts.
  const files = readdirSync(__dirname)
    .filter((name) => name.endsWith('.journey.ts'))
    .filter((name) => positionals.length === 0 || positionals.some((word) => name.includes(word)))
    .map((name) => name.replace('.journey.ts', ''));
  const stories = await Promise.all(
    files.map(async (file) => ({ file, story: (await import(`./${file}.journey`)) as Story })),
  );
  // A story with parts becomes one run for each part, with the part in its id so that their files
  // don't collide. One without parts runs once under its file's name.
  const waiting = stories.flatMap(({ file, story }): Run[] =>
    story.parts ? story.parts.map((part) => ({ story, part, id: `${file}-${part}` })) : [{ story, id: file }],
  );
  let passed = 0;
  let failed = 0;
  // The workers share one queue. `shift` takes a run off it without a pause in between, so no two
  // workers get the same one, and a long story holds up only its own worker.
  const work = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const start = Date.now();
      const problem = await runStory(next, browserPath);
      const name = [next.story.name, next.part].filter(Boolean).join(' · ');
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      if (problem) failed += 1;
      else passed += 1;
      console.log(`${problem ? '✗' : '✓'} ${name} (${seconds} s)${problem ? `\n${problem}` : ''}`);
    }
  };
  await Promise.all(Array.from({ length: together }, work));
  if (values.report) writeFileSync(values.report, JSON.stringify({ passed, failed, skipped: 0 }));
  return failed === 0;
}

void runToEnd(main);

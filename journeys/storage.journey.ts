import type { BrowserContext } from 'playwright-core';
import { type StorageMachine, type StorageTab, storageCases } from '../platform/testing/storageCases';
import { openStoragePage } from './storagePage/openStoragePage';
import type { StoryContext } from './story';

export const name = 'The stores keep what they are given, in every tab of a browser';
export const cloud = false;

async function openTab(browser: BrowserContext, url: string): Promise<StorageTab> {
  const page = await browser.newPage();
  await page.goto(url);
  return {
    // The work travels as text; the bundler's helper for names does not travel with it.
    run: (work, input) =>
      page.evaluate(
        `(() => { const __name = (value) => value; return (${work})(storagePage, ${JSON.stringify(input)}); })()`,
      ),
    async reload() {
      await page.reload();
    },
  };
}

async function createBrowserMachine(browser: BrowserContext, url: string): Promise<StorageMachine> {
  const { origin } = new URL(url);
  const tools = await browser.newCDPSession(await browser.newPage());
  return {
    openTab: () => openTab(browser, url),
    async limitRoom(bytes) {
      await tools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: bytes });
    },
  };
}

export async function run({ browser }: Pick<StoryContext, 'browser'>): Promise<void> {
  const page = await openStoragePage();
  try {
    for (const each of storageCases) {
      const context = await browser.newContext();
      try {
        await each.run(await createBrowserMachine(context, page.url));
      } catch (error) {
        throw new Error(`A browser's store that ${each.name}: it does not.`, { cause: error });
      }
      await context.close();
    }
  } finally {
    page.close();
  }
}

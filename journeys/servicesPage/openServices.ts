import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { serveWeb } from '../../scripts/lib/webServer.mjs';
import { buildPage } from '../buildPage';
import type { StoryContext } from '../story';

/**
 * Opens another tab of the same browser, without any screen: the app's own services over the same stores. It
 * does what no screen does yet. The browser must not let the app's service worker answer for it.
 */
export async function openServices(
  browser: BrowserContext,
  { baseUrl, cloud }: Pick<StoryContext, 'baseUrl' | 'cloud'>,
): Promise<Page> {
  const folder = await buildPage('servicesPage');
  const settings = cloud ? { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey } : {};
  const server = await serveWeb({ folder, settings });
  const screens = browser.pages();
  const page = await browser.newPage();
  page.once('close', server.close);
  // The tab's files come from a server of their own, but the browser takes them for the app's: the stores go
  // by that.
  const isOwnFile = ({ pathname }: URL) => {
    const file = join(folder, decodeURIComponent(pathname));
    return existsSync(file) && statSync(file).isFile();
  };
  await page.route(isOwnFile, (route) => {
    const { pathname } = new URL(route.request().url());
    return route.continue({ url: `${server.url}${pathname}` });
  });
  await page.goto(`${baseUrl}/index.html`);
  // A browser hardly draws the tabs behind the one in front, and this one has nothing to show.
  await screens.at(-1)?.bringToFront();
  return page;
}

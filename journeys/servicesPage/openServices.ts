import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { buildPage } from '../buildPage';
import type { StoryContext } from '../story';

/**
 * Another tab of the same browser, without any screen: the app's own services over the same stores. It does what
 * no screen does yet. The browser must not let the app's service worker answer for it.
 */
export async function openServices(
  browser: BrowserContext,
  { baseUrl, cloud }: Pick<StoryContext, 'baseUrl' | 'cloud'>,
): Promise<Page> {
  const folder = await buildPage('servicesPage');
  const fileOf = (url: URL) => join(folder, decodeURIComponent(url.pathname));
  const page = await browser.newPage();
  await page.route(
    (url) => existsSync(fileOf(url)) && statSync(fileOf(url)).isFile(),
    (route) => route.fulfill({ path: fileOf(new URL(route.request().url())) }),
  );
  await page.addInitScript((settings) => Object.assign(globalThis, { __KORVEL_SETTINGS__: settings }), {
    supabaseUrl: cloud?.url,
    supabaseKey: cloud?.anonKey,
  });
  await page.goto(`${baseUrl}/index.html`);
  return page;
}

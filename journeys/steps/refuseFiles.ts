import type { BrowserContext, Page } from 'playwright-core';

/** A line over which some files don't come until it is good. */
export async function refuseFiles(page: Page | BrowserContext, files: RegExp) {
  const line = { refused: 0, isGood: false };
  // The route stays: a file that is asked for while its route is taken away may never come.
  await page.route(files, (route) => {
    if (line.isGood) return route.continue();
    line.refused += 1;
    return route.abort();
  });
  return line;
}

import type { Page } from 'playwright-core';
import { until } from './until';

/** The page keeps its files by itself, a moment after the first visit: from then on it opens without a network. */
export async function appKept(page: Page): Promise<void> {
  await until(
    'the page keeps its files',
    () => page.evaluate(async () => Boolean(await caches.match('/kept/files'))),
    45_000,
  );
}

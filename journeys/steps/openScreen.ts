import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { until } from './until';

/** Words that no person in a shop should ever have to read. */
const technical =
  /\b(undefined|null|NaN|TypeError|exception|stack|fetch|JSON|PGRST|supabase|postgres|JWT|token|RPC|HTTP|status code|timed? ?out)\b|\w+Error\b|\[object|https?:\/\/|\b[a-z]+_[a-z]+_[a-z_]+\b|[{}]/i;

const isLoading = (page: Page) =>
  page.evaluate(() => document.querySelector('#opening, [role=status][aria-label^="Opening"]') !== null);

/** Answers what the page says once it has stopped loading, which it must do soon, in words for everybody. */
export async function readScreen(page: Page): Promise<string> {
  const text = await until(
    `${page.url()} stops loading and says something`,
    async () => !(await isLoading(page)) && (await page.locator('body').innerText()).trim(),
    5000,
  );
  assert.doesNotMatch(text, technical);
  return text;
}

export async function openScreen(page: Page, address: string): Promise<string> {
  await page.goto(address);
  return readScreen(page);
}

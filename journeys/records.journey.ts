/*
 * Checks that two tabs over the same browser stores can write at once without undoing each other's
 * work. Each tab runs `work` in its page, adding ids to a list and to rows, and then each runs
 * `count` and must see what both wrote.
 */
import assert from 'node:assert/strict';
import type { BrowserContext, Page } from 'playwright-core';
import { openStoragePage } from './storagePage/openStoragePage';
import type { Records } from './storagePage/records';
import type { StoryContext } from './story';

export const name = 'Two tabs that write the same records lose none of them';
export const cloud = false;

declare const records: Records;

const ROUNDS = 25;

async function openTab(browser: BrowserContext, url: string): Promise<Page> {
  const page = await browser.newPage();
  await page.goto(url);
  return page;
}

/**
 * Runs inside the page, so it reaches only its argument and the page's globals; that is why the
 * rounds are passed in. The prefixes keep ids apart: tab0-0 to tab0-24, and tab1-0 to tab1-24.
 */
const work = async ([tab, rounds]: [string, number]) => {
  const scope = { businessId: 'b1', branchId: 'main' };
  for (let round = 0; round < rounds; round += 1) {
    const id = `${tab}${round}`;
    await Promise.all([
      records.list.update((list) => [...list, id]),
      records.rows.save([{ ...scope, id, updatedAt: '' }]),
    ]);
  }
};

const count = async () => {
  const scope = { businessId: 'b1', branchId: 'main' };
  // The set drops repeated ids, so a duplicate can't hide a lost one.
  return [new Set(await records.list.load()).size, await records.rows.count(scope)];
};

export async function run({ browser }: Pick<StoryContext, 'browser'>): Promise<void> {
  const page = await openStoragePage();
  const context = await browser.newContext();
  try {
    const tabs = [await openTab(context, page.url), await openTab(context, page.url)];
    await Promise.all(
      tabs.map((tab, index) => tab.evaluate(work, [`tab${index}-`, ROUNDS] as [string, number])),
    );
    const all = 2 * ROUNDS;
    for (const tab of tabs) assert.deepEqual(await tab.evaluate(count), [all, all]);
  } finally {
    await context.close();
    page.close();
  }
}

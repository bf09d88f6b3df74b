import assert from 'node:assert/strict';
import type { Backups } from './storagePage/backups';
import type { Growth } from './storagePage/growth';
import { openStoragePage } from './storagePage/openStoragePage';
import type { StoryContext } from './story';

export const name = 'A shop comes back in another browser, from a file that was saved while it sold';
export const cloud = false;

declare const growth: Growth;
declare const backups: Backups;

export async function run({ browser }: Pick<StoryContext, 'browser'>): Promise<void> {
  const served = await openStoragePage();
  const open = async () => {
    const page = await (await browser.newContext({ acceptDownloads: true })).newPage();
    await page.goto(served.url);
    return page;
  };
  const shop = await open();
  await shop.evaluate(() => growth.fill(1500, 100));
  await Promise.all([
    shop.evaluate(() => backups.copy()),
    shop.evaluate(async () => {
      for (let sold = 0; sold < 5; sold += 1) await growth.settle();
    }),
  ]);
  const [file] = await Promise.all([shop.waitForEvent('download'), shop.evaluate(() => backups.save())]);

  const other = await open();
  await other.evaluate(() => {
    document.body.append(Object.assign(document.createElement('input'), { type: 'file' }));
  });
  await other.setInputFiles('input', await file.path());
  const restore = () => other.$eval('input', (input) => backups.restore(input as HTMLInputElement));
  // The page is closed in the middle of it; then it is tried again.
  const cutShort = restore().catch(() => undefined);
  await other.waitForTimeout(300);
  await other.reload();
  await cutShort;
  assert.equal((await other.evaluate(() => backups.contents())).sales, undefined);
  await other.evaluate(() => {
    document.body.append(Object.assign(document.createElement('input'), { type: 'file' }));
  });
  await other.setInputFiles('input', await file.path());
  await restore();

  // Each device counts its own receipts.
  const { receipt_counters: _, ...there } = await other.evaluate(() => backups.contents());
  const { receipt_counters: __, ...here } = await shop.evaluate(() => backups.contents());
  assert.deepEqual(there, here);
  assert.match(here.sales ?? '', /^1505 /);
  served.close();
}

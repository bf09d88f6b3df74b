/*
 * Times the upload of sales to a test cloud started for this run, against calling the cloud's
 * procedure directly. A shop is opened in the cloud first, then the page signs in to it with the
 * account's email and password, and both ways run from that page. The medians of the rounds become
 * a single comparison.
 */
import type { Browser } from 'playwright-core';
import { openShop } from '../../cloud/testing/openShop';
import { TestCloud } from '../../cloud/testing/testCloud';
import { buildPage } from '../../journeys/buildPage';
import type { Uploads } from '../../journeys/storagePage/uploads';
import { serveWeb } from '../lib/webServer.mjs';
import { type Comparison, median } from './compare';

declare const uploads: Uploads;

const ROUNDS = 3;
const SALES = 10_000;
const account = { email: 'nena@tindahan.example', password: 'one of many shelves' };

/** Sales of a time without a network on their way to the cloud, against its procedure called with nothing around it. */
export async function uploadComparisons(browser: Browser): Promise<Comparison[]> {
  const cloud = await TestCloud.start();
  const served = await serveWeb({
    folder: await buildPage('storagePage'),
    settings: { supabaseUrl: cloud.url, supabaseKey: cloud.anonKey },
  });
  const context = await browser.newContext();
  try {
    const { device, business, branch } = await openShop(cloud);
    // The page is handed this same account below, so it must be set before uploads.open.
    await device.auth.updateUser(account);
    const page = await context.newPage();
    await page.goto(served.url);
    await page.evaluate(([place, owner]) => uploads.open(place, owner), [
      { businessId: business, branchId: branch },
      account,
    ] as const);
    const plain: number[] = [];
    const ours: number[] = [];
    // The two ways take turns, so a slow spell of the machine is likelier to touch both.
    for (let round = 0; round < ROUNDS; round += 1) {
      plain.push(await page.evaluate((count) => uploads.callProcedure(count), SALES));
      ours.push(await page.evaluate((count) => uploads.upload(count), SALES));
    }
    const [bare, own] = [median(plain), median(ours)];
    const name = `Uploading ${SALES} sales, ${ROUNDS} times`;
    // With medians of 1,000 and 1,200 ms the ratio is 1.2.
    return [{ name, limit: 1.25, plain: bare, ours: own, unit: 'ms', ratio: own / bare }];
  } finally {
    await context.close();
    served.close();
    await cloud.stop();
  }
}

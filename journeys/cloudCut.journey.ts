/*
 * Puts the cloud through five failures in turn, and during each one opens the screens, takes an
 * order and changes a setting. The orders are named after their failures, and the list of them is
 * what the cloud and a second device are compared with at the end. The cloud is calmed after each
 * round, so that failures do not add up.
 */
import assert from 'node:assert/strict';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { type CloudSwitches, cloudSwitches } from './steps/cloudSwitches';
import { openScreen, readScreen } from './steps/openScreen';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'The cloud fails in every way: no screen hangs or talks shop, and no change is lost';

/**
 * Exists in the page, not in Node: callbacks given to evaluate find it there, and values from here
 * must be passed to them as arguments.
 */
declare const till: Till;

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

const screens = ['', 'select-business', 'select-role', 'settings'];

const failures: Record<string, (cloud: CloudSwitches) => Promise<unknown>> = {
  'refuses everything': ({ set }) => set({ faults: [{ on: '*', outcome: 'refuse', status: 503 }] }),
  'answers after a minute': ({ set }) => set({ delayMs: 60_000 }),
  'hangs up': async ({ set, dropConnections }) => {
    // New requests are refused a connection before the open ones are dropped; the other way round,
    // a client could reconnect in between.
    await set({ faults: [{ on: '*', outcome: 'hang up' }] });
    await dropConnections();
  },
  'does the work and loses the answer': ({ set }) =>
    set({ faults: [{ on: '*', outcome: 'lose the answer' }] }),
  'forgets who is signed in': ({ endSessions }) => endSessions(),
};

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  const cloud = cloudSwitches(story.cloud);
  const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await device.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  await until('the business is in the cloud', async () => {
    // Waits for the receipt settings as well as for the row itself, so that the first upload is
    // over before the failures begin.
    const rows = await cloud.sql(
      "select from korvel_businesses where settings -> 'receiptProfile' is not null",
    );
    return rows.length > 0;
  });
  const counter = await openServices(device, story);

  const taken: string[] = [];
  // Runs in the order of the table. The ended session comes last, which is why the dashboard then
  // asks for another login.
  for (const [failure, begin] of Object.entries(failures)) {
    await begin(cloud);
    for (const screen of screens) await openScreen(page, `${baseUrl}/korvel/${screen}`);
    const order = `the cloud ${failure}`;
    await counter.evaluate((id) => till.takeOrders([id]), order);
    await counter.evaluate((receiptTitle) => till.saveSettings({ receiptTitle }), order);
    // Drops whatever the page held in memory alone, so the order and the setting survive only if
    // they were stored.
    await counter.reload();
    taken.push(order);
    await cloud.calm();
  }
  await page.goto(`${baseUrl}/korvel/dashboard`);
  await page.getByText('Log in once more').waitFor();
  await readScreen(page);
  await page.getByRole('button', { name: 'Log in' }).click();
  await signInAsOwner(page, owner);

  const uploaded = await until(
    'every order is in the cloud',
    async () => {
      const rows = await cloud.sql<{ id: string }>("select record ->> 'number' as id from korvel_orders");
      // With at least as many rows as orders the wait ends, so an order that was stored twice
      // fails the comparison below instead of running out of time.
      return rows.length >= taken.length && rows;
    },
    60_000,
  );
  // Rows come in no promised order, so both sides are sorted. toSorted leaves the list itself
  // alone, whose last entry is still needed as the last setting.
  assert.deepEqual(uploaded.map(({ id }) => id).sort(), taken.toSorted());

  const other = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const phone = await other.newPage();
  await phone.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(phone, owner);
  const atHome = await openServices(other, story);
  await until('another device knows every order and the last setting', async () => {
    const [orders, { receiptTitle }] = await atHome.evaluate(() =>
      Promise.all([till.orders(), till.settings()]),
    );
    return orders.length === taken.length && receiptTitle === taken.at(-1);
  });
}

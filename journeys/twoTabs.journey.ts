import assert from 'node:assert/strict';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { cloudSwitches } from './steps/cloudSwitches';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'Two tabs of one browser work in the same business, and neither overwrites the other';

declare const till: Till;

interface Written {
  changes: { record: { number: string } };
}

const numbers = (tab: string) => Array.from({ length: 20 }, (_, index) => `${tab} ${index + 1}`);

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl, cloud } = story;
  const counter = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const sent: string[] = [];
  counter.on('request', (request) => {
    if (request.method() !== 'POST' || !request.url().includes('korvel_write_records')) return;
    const { p_table: table, p_records: records } = request.postDataJSON();
    if (table !== 'korvel_orders') return;
    sent.push(...records.map((order: Written) => order.changes.record.number));
  });
  const page = await counter.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana' });
  const other = await counter.newPage();
  await other.goto(`${baseUrl}/korvel/dashboard`);

  const [left, right] = [await openServices(counter, story), await openServices(counter, story)];
  await Promise.all([
    left.evaluate((ids) => till.takeOrders(ids), numbers('left')),
    right.evaluate((ids) => till.takeOrders(ids), numbers('right')),
    left.evaluate(() => till.saveSettings({ serviceChargeRate: 5 })),
    right.evaluate(() => till.saveSettings({ businessName: 'Kapihan ni Ana' })),
  ]);
  const all = [...numbers('left'), ...numbers('right')].sort();
  for (const tab of [left, right]) {
    // A tab hears of the other's last change a moment later.
    await until('a tab knows the orders of both', async () => {
      return (await tab.evaluate(() => till.orders())).length >= all.length;
    });
    await until('a tab knows the settings of both', async () => {
      const { serviceChargeRate, businessName } = await tab.evaluate(() => till.settings());
      return serviceChargeRate === 5 && businessName === 'Kapihan ni Ana';
    });
    assert.deepEqual(await tab.evaluate(() => till.orders()), all);
  }
  for (const tab of [page, other]) {
    await tab.getByLabel('Open menu').click();
    await tab.getByText('Kapihan ni Ana').last().waitFor();
  }

  await counter.setOffline(true);
  await counter.setOffline(false);
  const { sql } = cloudSwitches(cloud);
  const uploaded = await until('every order is in the cloud', async () => {
    const rows = await sql<{ id: string }>("select record ->> 'number' as id from korvel_orders");
    return rows.length >= all.length && rows;
  });
  assert.deepEqual(uploaded.map(({ id }) => id).sort(), all);
  // Both tabs were told to upload: one does it, the other finds nothing left.
  assert.deepEqual(sent.sort(), all);
}

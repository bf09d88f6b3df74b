import assert from 'node:assert/strict';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { type CloudSwitches, cloudSwitches } from './steps/cloudSwitches';
import { openScreen, readScreen } from './steps/openScreen';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'The cloud fails in every way: no screen hangs or talks shop, and no change is lost';

declare const till: Till;

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

const screens = [
  '',
  'dashboard',
  'select-business',
  'select-role',
  'onboarding?mode=add',
  'settings',
  'roles',
];

const failures: Record<string, (cloud: CloudSwitches) => Promise<unknown>> = {
  'refuses everything': ({ set }) => set({ faults: [{ on: '*', outcome: 'refuse', status: 503 }] }),
  'answers after a minute': ({ set }) => set({ delayMs: 60_000 }),
  'hangs up': ({ set }) => set({ faults: [{ on: '*', outcome: 'hang up' }] }),
  'does the work and loses the answer': ({ set }) =>
    set({ faults: [{ on: '*', outcome: 'lose the answer' }] }),
};

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  const cloud = cloudSwitches(story.cloud);
  const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await device.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  await until('the business is in the cloud', async () => {
    const rows = await cloud.sql(
      "select from korvel_businesses where settings -> 'receiptProfile' is not null",
    );
    return rows.length > 0;
  });
  const counter = await openServices(device, story);

  const taken: string[] = [];
  for (const [failure, begin] of Object.entries(failures)) {
    await begin(cloud);
    for (const screen of screens) await openScreen(page, `${baseUrl}/korvel/${screen}`);
    const order = `the cloud ${failure}`;
    await counter.evaluate((id) => till.takeOrders([id]), order);
    await counter.evaluate((receiptTitle) => till.saveSettings({ receiptTitle }), order);
    await counter.reload();
    taken.push(order);
    await cloud.calm();
  }
  await readScreen(page);

  const uploaded = await until(
    'every order is in the cloud',
    async () => {
      const rows = await cloud.sql<{ id: string }>(
        "select entity_local_id as id from korvel_vertical_sync_mutations where entity_type = 'operational_order'",
      );
      return rows.length >= taken.length && rows;
    },
    60_000,
  );
  assert.deepEqual(uploaded.map(({ id }) => id).sort(), taken.toSorted());
  await until('the last setting is in the cloud', async () => {
    const [row] = await cloud.sql<{ title: string }>(
      "select settings -> 'receiptProfile' ->> 'receiptTitle' as title from korvel_businesses",
    );
    return row?.title === taken.at(-1);
  });
  await until(
    'the activity timeline tells of every change',
    async () => {
      const events = await cloud.sql(
        "select from korvel_monitoring_events where event_type = 'settings.business_profile_changed'",
      );
      return events.length === taken.length;
    },
    60_000,
  );
}

import assert from 'node:assert/strict';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { cloudSwitches } from './steps/cloudSwitches';
import { openMenu } from './steps/openMenu';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'A second device opens as the same café, and each shows at once what the other changes';

declare const till: Till;

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl, cloud } = story;
  const openDevice = () => browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const first = await openDevice();
  const counter = await first.newPage();
  await counter.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(counter, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  const atCounter = await openServices(first, story);
  await atCounter.evaluate(() =>
    till.saveSettings({ taxEnabled: true, taxRate: 3, serviceChargeEnabled: true, serviceChargeRate: 5 }),
  );
  await until('the settings are in the cloud', async () => {
    const [row] = await cloudSwitches(cloud).sql<{ rate: string }>(
      "select settings -> 'receiptProfile' ->> 'serviceChargeRate' as rate from korvel_businesses",
    );
    return row?.rate === '5';
  });

  const second = await openDevice();
  const phoneAtHome = await second.newPage();
  await phoneAtHome.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(phoneAtHome, owner);
  const atHome = await openServices(second, story);
  assert.deepEqual(await openMenu(phoneAtHome), await openMenu(counter));
  await phoneAtHome.getByText('Kape ni Ana').last().waitFor();
  const { taxEnabled, taxRate, serviceChargeEnabled, serviceChargeRate } = await atHome.evaluate(() =>
    till.settings(),
  );
  assert.deepEqual([taxEnabled, taxRate, serviceChargeEnabled, serviceChargeRate], [true, 3, true, 5]);

  await atCounter.evaluate(() => till.saveSettings({ businessName: 'Kapihan ni Ana' }));
  await phoneAtHome.getByText('Kapihan ni Ana').last().waitFor({ timeout: 1000 });
  await atHome.evaluate(() => till.saveSettings({ businessName: 'Café Ana' }));
  await counter.getByText('Café Ana').last().waitFor({ timeout: 1000 });
}

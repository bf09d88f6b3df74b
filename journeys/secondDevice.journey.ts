/*
 * Signs the same owner in on two separate browser contexts and checks that menu, settings and name
 * agree. Each device has a tab with screens and one with only the app's services: settings are
 * changed through the services, and new names are looked for on the other device's screen. The
 * cloud is the only way between them, so the first device's settings must have arrived there
 * before the second signs in.
 */
import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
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

/** How often the two devices ask the cloud between them, one after the other, for a new name to get through. */
const REQUESTS = 10;

/** How long one request takes now: on a busy machine, all of them together may take longer than a second. */
async function paceOf(device: Page, cloudUrl = ''): Promise<number> {
  const start = Date.now();
  // `no-store` makes the request really travel instead of being answered from the cache. With
  // `no-cors` an address of another origin can be asked too: its answer stays unreadable, but only
  // the time matters.
  await device.evaluate(
    (url) => fetch(url, { mode: 'no-cors', cache: 'no-store' }).then(() => undefined),
    cloudUrl,
  );
  return Date.now() - start;
}

/** A browser may also be slow by itself for a moment, so one quick change of several is enough. */
async function showsWithinASecond(
  services: Page,
  name: string,
  otherDevice: Page,
  cloudUrl?: string,
): Promise<void> {
  const took: string[] = [];
  while (took.length < 10) {
    // Each try has a name of its own, such as "Café Ana 1" and then "Café Ana 2", so text left
    // from an earlier try can't end the wait.
    const businessName = `${name} ${took.length + 1}`;
    const pace = await paceOf(otherDevice, cloudUrl);
    await services.evaluate((changed) => till.saveSettings({ businessName: changed }), businessName);
    // The clock starts when the save has returned, so its own duration isn't counted.
    const savedAt = Date.now();
    await otherDevice.getByText(businessName).last().waitFor();
    const ms = Date.now() - savedAt;
    // A request of 40 ms leaves the limit at 1000 ms; one of 250 ms raises it to 2500 ms. The
    // first try below the limit ends the check, and ten slow ones fail it.
    if (ms < Math.max(1000, REQUESTS * pace)) return;
    took.push(`${ms} (a request: ${pace})`);
  }
  assert.fail(`The other device showed a new name only after ${took.join(', ')} ms.`);
}

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl, cloud } = story;
  // With service workers blocked, requests reach the route that `openServices` sets up for its
  // tab; a worker could answer them first.
  const openDevice = () => browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const first = await openDevice();
  const counter = await first.newPage();
  await counter.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(counter, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  const atCounter = await openServices(first, story);
  await atCounter.evaluate(() =>
    till.saveSettings({ taxEnabled: true, taxRate: 3, serviceChargeEnabled: true, serviceChargeRate: 5 }),
  );
  // Saving in the tab doesn't show that the cloud has the settings yet. `->>` yields text, hence
  // the comparison with '5'.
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

  // Once in each direction, so both devices are tested as sender and as receiver.
  await showsWithinASecond(atCounter, 'Kapihan ni Ana', phoneAtHome, cloud?.url);
  await showsWithinASecond(atHome, 'Café Ana', counter, cloud?.url);
}

/*
 * Sets up a counter and a kitchen as separate devices of one business, then takes the cloud away
 * and sells. The first order must reach the kitchen while it is watching, the second while its
 * page is closed. The counter also lacks one of its code files when the first payment begins, and
 * has to fetch it again by itself.
 */
import { cloudSwitches } from './steps/cloudSwitches';
import { press } from './steps/pandesal';
import { refuseFiles } from './steps/refuseFiles';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'The internet is cut: what the counter sells is on the kitchen’s wall all the same';

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  const cloud = cloudSwitches(story.cloud);
  const openDevice = async () => {
    // Separate contexts share no storage, so what one device knows must travel to the other.
    // Without service workers, no file can come out of a worker's cache in place of the network.
    const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
    return device.newPage();
  };
  const [counter, kitchen] = [await openDevice(), await openDevice()];
  await counter.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(counter, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  // The code for sheets over the shelf comes after the shelf; here the line breaks in between.
  const line = await refuseFiles(counter, /\/SheetContent-\w+\.js/);
  await counter.goto(`${baseUrl}/korvel/pos`);
  await press(counter, 'Add your first dish');
  await counter.getByRole('textbox', { name: /name/i }).first().fill('Lomi');
  await counter.getByRole('textbox', { name: /price/i }).first().fill('100');
  await press(counter, /^Save/);
  await counter.getByText('Lomi').first().waitFor();

  await kitchen.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(kitchen, owner);
  await kitchen.goto(`${baseUrl}/korvel/preparation`);
  // Shows that the kitchen is up and empty, so that what appears later comes from the sales below.
  await kitchen.getByText('Nothing to prepare.').waitFor();
  // Each device has its key from the cloud, which it fetches once.
  const connected = 'select from korvel.relay_devices where ended_at is null';
  // Both devices must be registered before the cut, for afterwards there is no cloud to do it. The
  // second after that leaves them time to finish connecting.
  while ((await cloud.sql(connected)).length < 2) await kitchen.waitForTimeout(100);
  await kitchen.waitForTimeout(1000);
  // Cuts the cloud alone: the app's own address still answers, which the kitchen's reload below
  // relies on.
  await cloud.set({ offline: true });

  await counter.getByText('Lomi').first().click();
  await press(counter, /^Charge ₱/);
  // The line is mended only after a refusal has been counted. The page is not loaded again, so
  // Complete Sale appears only if the till tries once more.
  await until('the till asks for its payment', async () => line.refused > 0);
  line.isGood = true;
  await press(counter, 'Complete Sale');
  await kitchen.getByText('Lomi').waitFor({ timeout: 10_000 });
  // The kitchen is loaded anew, still without the cloud, and hears what was sold meanwhile.
  await kitchen.goto('about:blank');
  await press(counter, 'New Sale');
  await counter.getByText('Lomi').first().click();
  await press(counter, /^Charge ₱/);
  await press(counter, 'Complete Sale');
  await kitchen.goto(`${baseUrl}/korvel/preparation`);
  // Two, not one: the order from before the reload has to be there along with the one made while
  // the kitchen was away.
  await kitchen.getByText('2 orders').waitFor({ timeout: 20_000 });
}

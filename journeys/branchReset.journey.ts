import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { type CloudSwitches, cloudSwitches } from './steps/cloudSwitches';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { takeOrders } from './steps/takeOrders';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'An owner resets a branch: each of its devices is empty once, and no other branch is touched';

declare const till: Till;

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

/** Does what the cloud does when an owner resets a branch: its records go, and its reset number rises. */
async function resetInCloud({ sql }: CloudSwitches, branchName: string): Promise<void> {
  const branch = `select business_id, id from korvel_branches where branch_name = '${branchName}'`;
  await sql(`with branch as (${branch})
    delete from korvel_orders using branch where branch_id = branch.id`);
  await sql(`insert into korvel.branch_reset_epochs as known (business_id, branch_id, reset_epoch)
    select business_id, id, 1 from (${branch}) branch
    on conflict (business_id, branch_id) do update set reset_epoch = known.reset_epoch + 1`);
}

async function has(device: Page, orders: string[]): Promise<void> {
  let known: string[] = [];
  const knowsThem = async () => {
    known = await device.evaluate(() => till.orders());
    return known.join() === orders.join();
  };
  await until(`[${orders}] on the device`, knowsThem, 20_000).catch((error) =>
    assert.fail(`${error.message}; there are [${known}]`),
  );
}

/** Also after a restart, and until somebody has put it aside. */
async function tellsWhatWent(screen: Page): Promise<void> {
  const title = screen.getByText('Deleted with the reset');
  await screen.reload();
  await title.waitFor();
  await screen.getByText('See them').click();
  await screen.getByText(/made before it heard of the reset/).waitFor();
  await screen.getByText('Put it aside').click();
  const question = screen.getByRole('dialog', { name: 'Put this list aside?' });
  await question.getByRole('button', { name: 'Put it aside' }).click();
  await title.first().waitFor({ state: 'detached' });
}

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  const cloud = cloudSwitches(story.cloud);
  const first = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await first.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  const counter = await openServices(first, story);
  await until(
    'the business is in the cloud',
    async () => (await cloud.sql('select from korvel_branches')).length,
  );
  await cloud.sql(
    "insert into korvel_branches (business_id, branch_name) select id, 'Palengke' from korvel_businesses",
  );

  const openDevice = async (branch: string) => {
    const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
    const screen = await device.newPage();
    await screen.goto(`${baseUrl}/korvel/login`);
    await signInAsOwner(screen, owner);
    await screen.goto(`${baseUrl}/korvel/select-business`);
    await screen.getByText(branch, { exact: true }).click();
    await screen.waitForURL('**/korvel/dashboard');
    return openServices(device, story);
  };
  const kitchen = await openDevice('Main Branch');
  const market = await openDevice('Palengke');
  await takeOrders(counter, ['latte', 'mocha']);
  await takeOrders(market, ['adobo']);
  await has(kitchen, ['latte', 'mocha']);
  await has(market, ['adobo']);

  await kitchen.context().setOffline(true);
  await kitchen.evaluate(() => till.takeOrders(['made before it heard of the reset']));
  await resetInCloud(cloud, 'Main Branch');
  await kitchen.context().setOffline(false);
  await has(kitchen, []);
  await has(counter, []);
  await has(market, ['adobo']);

  await takeOrders(kitchen, ['the first of the new start']);
  await has(counter, ['the first of the new start']);
  await has(kitchen, ['the first of the new start']);
  await tellsWhatWent(kitchen.context().pages()[0] as Page);
}

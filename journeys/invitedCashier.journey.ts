/*
 * Invites a cashier by mail, checks what he can open, and suspends him while one of his devices is
 * online and another is not. The owner's side acts through the services page, the cashier's
 * through real screens. The online phone must lose access at once and stay locked without a
 * network; the tablet follows when its network returns.
 */
import assert from 'node:assert/strict';
import type { Till } from './servicesPage';
import { openServices } from './servicesPage/openServices';
import { appKept } from './steps/appKept';
import { cloudSwitches } from './steps/cloudSwitches';
import { openMenu } from './steps/openMenu';
import { openScreen } from './steps/openScreen';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'An invited cashier opens what is meant for cashiers, and nothing once the owner has suspended him';

declare const till: Till;

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };
const cashier = { email: 'ben@kape.example', fullName: 'Ben Reyes' };

/**
 * Compared with the menu as a whole, so an entry too many, a missing one or another order fails
 * alike.
 */
const cashiersMenu = [
  'Home',
  'Cafe POS',
  'Orders & Tables',
  'Preparation Queue',
  'Customer Queue',
  'Staff Food Vouchers',
  'Catering',
  'Rider Dispatch',
  'Sales & Cash',
  'Customers',
  'Team',
  'Cafe Setup',
  'Support Hub',
];

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  const { mails, sql } = cloudSwitches(story.cloud);
  const counter = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await counter.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Pondro', owner: 'Ana Cruz', name: 'Kape ni Ana', account: owner });
  await until('the business is in the cloud', async () => (await sql('select from korvel_branches')).length);
  const office = await openServices(counter, story);
  await office.evaluate((employee) => till.changeAccess('generate', employee), cashier);
  // Looked for once, without waiting: the mail has to be there by the time that changeAccess is
  // done.
  const invitation = (await mails()).find(({ to }) => to === cashier.email);

  const phone = await browser.newContext(englishPhone);
  const hand = await phone.newPage();
  await hand.goto(invitation?.link ?? '');
  // The link alone takes him to the dashboard; no password is typed.
  await hand.waitForURL('**/korvel/dashboard');
  assert.deepEqual(await openMenu(hand), cashiersMenu);
  // This phone has to open the app without a network later, so its context, unlike the owner's,
  // does not block service workers.
  await appKept(hand);
  assert.match(await openScreen(hand, `${baseUrl}/korvel/payroll`), /^Access not available\n/);
  await hand.getByRole('button', { name: /^Open / }).click();
  await hand.waitForURL('**/korvel/pos');

  // His other device has no network when it happens.
  const tablet = await browser.newContext({
    ...englishPhone,
    storageState: await phone.storageState({ indexedDB: true }),
  });
  // Its context starts with a copy of the phone's cookies and storage, IndexedDB included, so the
  // tablet is signed in without a second invitation.
  const counterTop = await tablet.newPage();
  await openScreen(counterTop, `${baseUrl}/korvel/pos`);
  await counterTop.getByText('The menu is empty').waitFor();
  await tablet.setOffline(true);

  await office.evaluate((employee) => till.changeAccess('revoke', employee), cashier);
  // Nothing is done on the phone after the suspension; the news has to reach the open page by
  // itself.
  await hand.getByText('Account suspended.').waitFor();
  await hand.waitForURL('**/korvel/login');
  await phone.setOffline(true);
  // What the phone still keeps must not let him back in, by the till or by the dashboard.
  for (const screen of ['pos', 'dashboard']) {
    assert.match(await openScreen(hand, `${baseUrl}/korvel/${screen}`), /Log in to your business/);
  }
  // Offline, the tablet has not heard of it and is still at the till. Once connected it has to
  // leave without being touched.
  assert.match(counterTop.url(), /pos$/);
  await tablet.setOffline(false);
  await counterTop.waitForURL('**/korvel/login');
}

/*
 * Plays one shop on two browser contexts: a till on which the owner and the cashier take turns,
 * and a second phone on which the owner looks on. The cloud must hold the shop and the till before
 * the story relies on them, so run polls its tables between the steps. Three sales follow: the
 * owner's without a network, Ben's with one, and Ben's after he has entered without one. The
 * second phone counts them as they arrive and at last disconnects the till.
 */
import type { Page } from 'playwright-core';
import { appKept } from './steps/appKept';
import { cloudSwitches } from './steps/cloudSwitches';
import { isKeptInBrowser } from './steps/keptInBrowser';
import { look } from './steps/look';
import { openMenu } from './steps/openMenu';
import { scan } from './steps/scan';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'The owner logs out, a cashier enters with a PIN and sells, and the owner sees it at home, until they disconnect the till';

const owner = { email: 'nena@tindahan.example', password: 'manyshelves1' };
const PIN = '258036';
const OWNER_PIN = '147036';
const CODE = '4801234567890';

/**
 * Both forms in letIn label their two fields alike, so this serves the owner's PIN as well as the
 * cashier's.
 */
async function choosePin(till: Page, pin: string): Promise<void> {
  for (const label of ['New PIN', 'The same PIN again']) await till.getByLabel(label).fill(pin);
}

/**
 * The invitation first asks for a PIN of the owner's own, and the form for the new person comes
 * after that one is saved. So this works for the first invitation in a shop; the PIN chosen here
 * is keyed in again at the end of run.
 */
async function letIn(till: Page, fullName: string): Promise<void> {
  await till.getByRole('tab', { name: 'Access' }).click();
  await till.getByRole('button', { name: '+ Invite User' }).click();
  await till.getByText('Owner PIN').waitFor();
  await choosePin(till, OWNER_PIN);
  await till.getByRole('button', { name: 'Save PIN' }).click();
  await till.getByLabel('Name', { exact: true }).fill(fullName);
  await choosePin(till, PIN);
  await till.getByRole('button', { name: 'Give access' }).click();
  await till.getByText(fullName).first().waitFor();
}

async function sell(till: Page): Promise<void> {
  await till.getByLabel('Scan or search').waitFor();
  await scan(till, CODE);
  await charge(till);
}

/**
 * Needs a cart worth ₱250, one Bigas, so that the amount received is exact. It ends by starting a
 * new sale, which leaves the till ready for the next scan or for logging out.
 */
async function charge(till: Page): Promise<void> {
  await till.getByRole('button', { name: /^Charge ₱/ }).tap();
  await till.getByLabel('Amount Received').fill('250');
  await till.getByRole('button', { name: 'Complete Sale' }).tap();
  await till.getByRole('button', { name: 'New Sale', exact: true }).waitFor();
  await look(till);
  await till.getByRole('button', { name: 'New Sale', exact: true }).tap();
}

async function logOut(till: Page): Promise<void> {
  await openMenu(till);
  await till.getByRole('button', { name: 'Log out' }).last().click();
  // The menu's button only opens a question; the one inside the dialog ends the session.
  await till.getByRole('dialog').getByRole('button', { name: 'Log out' }).click();
  await till.waitForURL('**/korvel/login');
}

/**
 * The name is matched from the start of the button's label, so more text may follow it. Reaching
 * the till's address proves that the PIN was accepted, with or without a network.
 */
async function enter(till: Page, fullName: string): Promise<void> {
  await till.getByRole('button', { name: new RegExp(`^${fullName}`) }).click();
  const field = till.getByLabel(/PIN/).last();
  await field.fill(PIN);
  await field.press('Enter');
  await till.waitForURL('**/korvel/pos');
}

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { sql } = cloudSwitches(cloud);
  const counter = await browser.newContext(englishPhone);
  const till = await counter.newPage();
  await till.goto(`${baseUrl}/korvel/onboarding`);
  await appKept(till);
  await setUpBusiness(till, { edition: 'Korvel', owner: 'Nena', name: 'Tindahan ni Nena', account: owner });
  // The query selects no columns, as only the number of rows matters: 0 keeps the wait going, 1
  // ends it.
  await until('the shop is in the cloud', async () => (await sql('select from korvel_businesses')).length);
  await till.goto(`${baseUrl}/korvel/roles`);
  await letIn(till, 'Ben Santos');
  await until('the till is connected', async () => (await sql('select from korvel_tills')).length);

  await till.goto(`${baseUrl}/korvel/pos`);
  await till.getByLabel('Scan or search').waitFor();
  await scan(till, CODE);
  await till.getByRole('button', { name: 'Add product', exact: true }).tap();
  await till.getByLabel('Product Name').fill('Bigas');
  await till.getByLabel('Retail Price').fill('250');
  await till.getByLabel('Opening Stock').fill('20');
  await till.getByRole('button', { name: 'Save product' }).click();
  // On a shop's tablet, people who know how can read what the browser keeps: personal papers must not lie
  // there later.
  const address = 'Barangay Malanday';
  // The address doubles as the mark that is searched for in the browser's storage, so it must be
  // text that occurs nowhere else in the story.
  const papers = JSON.stringify({ salaryAmount: 645, address });
  await sql(`update korvel_personnel_files set record = record || '${papers}', updated_at = now()`);
  // It has to be seen in the browser first; otherwise the later check that it is gone would pass
  // without proving anything.
  await until('the till knows where Ben lives', () => isKeptInBrowser(till, address));
  // The sale that the owner makes without a network has to wait when they go.
  await counter.setOffline(true);
  // The scanned product went into the cart as it was saved.
  await charge(till);
  await logOut(till);
  await until(
    'wages and addresses have left with the owner',
    async () => !(await isKeptInBrowser(till, address)),
  );
  // Ben enters with a network again, so the owner's waiting sale can go up while he is at the
  // till.
  await counter.setOffline(false);
  await enter(till, 'Ben Santos');
  await sell(till);

  const office = await (await browser.newContext({ ...englishPhone, serviceWorkers: 'block' })).newPage();
  await office.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(office, owner);
  await office.goto(`${baseUrl}/korvel/transactions`);
  // A locator looks anew at each count. The page is not loaded again between two and three, so the
  // list has to follow the cloud by itself.
  const sold = office.getByText(/^Bigas/);
  await until('both sales are listed', async () => (await sold.count()) === 2);

  await till.getByRole('button', { name: /^Ben sells here/ }).tap();
  await till.waitForURL('**/korvel/login');
  // The network goes before the PIN is entered, so the till must check it with what it keeps. The
  // sale reaches the office once the line is back.
  await counter.setOffline(true);
  await enter(till, 'Ben Santos');
  await sell(till);
  await counter.setOffline(false);
  await until('the third is listed too', async () => (await sold.count()) === 3);

  await office.goto(`${baseUrl}/korvel/pos-terminals`);
  await office.getByText(/^Logged in by Ben Santos/).waitFor();
  await office.getByRole('button', { name: 'Disconnect' }).first().click();
  await office.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click();
  // The PIN goes in by the keys on the screen, one digit a click. Exact names keep a digit from
  // matching a longer label that contains it.
  for (const digit of OWNER_PIN) await office.getByRole('button', { name: digit, exact: true }).click();
  await till.getByText('The owner has disconnected this device').waitFor();
}

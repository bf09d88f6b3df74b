import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { cloudSwitches } from './steps/cloudSwitches';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A parked sale, a void, a return, a short hand-over and a crash later, two devices and the cloud count the same';

const owner = { email: 'ana@tindahan.example', password: 'tindahanniana1' };
const STOCK = 40;

const press = (page: Page, label: string | RegExp) =>
  page
    .getByRole('button', { name: label, exact: typeof label === 'string' })
    .last()
    .click();

const tileOf = (page: Page) => page.getByRole('button', { name: 'Add Pandesal to cart' });

async function addPandesal(page: Page, pieces: number) {
  for (let piece = 0; piece < pieces; piece += 1) await tileOf(page).click();
}

async function pay(page: Page) {
  await press(page, /^Charge ₱/);
  await press(page, 'Complete Sale');
  await page.getByText(/^RCP-/).waitFor();
}

async function sell(page: Page, pieces: number) {
  await addPandesal(page, pieces);
  await pay(page);
  await press(page, 'New Sale');
}

/** What a device says is left on the shelf and has to be in the drawer. */
async function countOn(page: Page, baseUrl: string): Promise<string> {
  await page.goto(`${baseUrl}/korvel/pos`);
  const stock = /\d+ pcs/.exec(await tileOf(page).innerText())?.[0];
  await page.goto(`${baseUrl}/korvel/cash`);
  await page.getByText('Expected Cash').waitFor();
  const cash = /Expected Cash\s+(₱[\d.,]+)/.exec(await page.locator('body').innerText())?.[1];
  return `${stock}, ${cash}`;
}

export async function run({ browser, openOwnBrowser, baseUrl, cloud }: StoryContext): Promise<void> {
  const till = await openOwnBrowser(englishPhone);
  const page = await till.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, {
    edition: 'Korvel',
    owner: 'Ana Cruz',
    name: 'Tindahan ni Ana',
    account: owner,
  });
  const { sql } = cloudSwitches(cloud);
  await until('the shop is in the cloud', async () => (await sql('select id from korvel_businesses')).length);
  await page.goto(`${baseUrl}/korvel/inventory`);
  await press(page, 'Add product');
  await page.getByLabel('Product Name').fill('Pandesal');
  await page.getByLabel('Retail Price').fill('4');
  await page.getByLabel('Opening Stock').fill(String(STOCK));
  await press(page, 'Save product');
  await page.getByText('Total: 1').waitFor();

  await page.goto(`${baseUrl}/korvel/pos`);
  await sell(page, 3);
  // One customer has forgotten the purse, and the next one pays first.
  await addPandesal(page, 2);
  await press(page, 'Cart (2)');
  await press(page, 'Park');
  await sell(page, 1);
  await press(page, 'Parked (1)');
  await press(page, 'Continue');
  await pay(page);
  await press(page, 'Void');
  await page.getByText('Wrong item').click();
  await press(page, 'Continue → Manager PIN');
  await press(page, 'Proceed as Owner');
  await press(page, 'New Sale');

  // One of the first three comes back.
  await page.goto(`${baseUrl}/korvel/transactions`);
  await page.getByText(/^ORD-000001/).click();
  await press(page, 'Refund');
  await press(page, 'One more of Pandesal');
  await page.getByLabel('Return reason *').fill('Burnt');
  await press(page, 'Confirm Return & Restock');
  await page.getByText('−₱4.00').last().waitFor();

  await page.goto(`${baseUrl}/korvel/cash?tab=remittance`);
  await page.getByText('Remittance', { exact: true }).first().click();
  await page.getByText('₱12.00').first().waitFor();
  await page.getByLabel('Cash counted').fill('10');
  await page.getByLabel('What happened?').fill('Nobody knows');
  await page.getByLabel('Name of the recipient').fill('Ana');
  await press(page, 'Hand over ₱10.00');
  await page.getByText('REMITTANCE SENT').waitFor();

  // The till dies while it takes money, and the tab beside it is there: it has the cart, or nobody has.
  await page.goto(`${baseUrl}/korvel/pos`);
  await addPandesal(page, 1);
  const beside = await till.newPage();
  await beside.goto(`${baseUrl}/korvel/pos`);
  await tileOf(beside).waitFor();
  await page.bringToFront();
  await press(page, 'Charge ₱4.00');
  const cdp = await till.newCDPSession(page);
  await page.getByRole('button', { name: 'Complete Sale' }).evaluate((button: HTMLElement) => button.click());
  await page.waitForTimeout(40);
  void cdp.send('Page.crash').catch(() => undefined);
  await beside.bringToFront();
  const soldAll = async () => {
    const [row] = await sql<{ count: string }>('select count(*) from korvel_transactions');
    return Number(row?.count) === 4;
  };
  await until('the cart or its sale has outlived the till', async () => {
    if (await beside.getByRole('button', { name: 'Cart (1)' }).isVisible()) await pay(beside);
    return soldAll();
  });

  const home = await (await browser.newContext(englishPhone)).newPage();
  await home.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(home, owner);
  for (const device of [beside, home]) {
    await until('the device has heard of everything', async () => {
      return (await countOn(device, baseUrl)) === `${STOCK - 4} pcs, ₱4.00`;
    });
  }
  const [counted] = await sql(`select
    (select current_stock::int from korvel_inventory) as stock,
    (select sum(total)::int from korvel_transactions where status <> 'voided') as sold,
    (select sum(amount)::int from korvel_sale_refunds) as returned,
    (select record -> 'expectedCash' from korvel_remittances) as due,
    (select record -> 'actualRemittance' from korvel_remittances) as given`);
  assert.deepEqual(counted, { stock: STOCK - 4, sold: 20, returned: 4, due: 12, given: 10 });
}

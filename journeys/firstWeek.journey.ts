/*
 * Takes a shop through sales, a parked cart, a void, a return and a hand-over that is ₱2 short,
 * then compares the till, a second device and the cloud. One product at ₱4 keeps the sums easy to
 * follow. The order of the steps matters, since the cash due depends on what came before the
 * hand-over.
 */
import assert from 'node:assert/strict';
import { isDeepStrictEqual } from 'node:util';
import { cloudSwitches } from './steps/cloudSwitches';
import { addPandesal, backToTill, bake, openFromTill, pay, press, seesOn, sell } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A parked sale, a void, a return and a short hand-over later, two devices and the cloud count the same';

const owner = { email: 'ana@tindahan.example', password: 'tindahanniana1' };
const STOCK = 40;

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const page = await (await browser.newContext(englishPhone)).newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, {
    edition: 'Korvel',
    owner: 'Ana Cruz',
    name: 'Tindahan ni Ana',
    account: owner,
  });
  const { sql } = cloudSwitches(cloud);
  await until('the shop is in the cloud', async () => (await sql('select id from korvel_businesses')).length);

  await bake(page, baseUrl, STOCK);
  // The only sale of three pieces, by which the return finds it again among the transactions.
  await sell(page, 3);
  // One customer has forgotten the purse, and the next one pays first.
  await addPandesal(page, 2);
  await press(page, 'Cart (2)');
  await press(page, 'Park');
  // The parked cart must stay out of this sale, so one piece is paid here and two later.
  await sell(page, 1);
  await press(page, 'Parked (1)');
  await press(page, /Pandesal ×2$/);
  await press(page, 'Continue');
  await pay(page);
  // Voids the sale of two that was just paid: its pieces go back to the stock and its ₱8 count
  // nowhere below.
  await press(page, 'Void');
  await page.getByText('Wrong item').click();
  await press(page, 'Void Sale');
  await page.getByLabel('Your password').fill(owner.password);
  await press(page, 'Proceed as Owner');
  await press(page, 'New Sale');

  // One of the first three comes back.
  await openFromTill(page, 'Transactions');
  await page.getByText('3 × Pandesal').click();
  await press(page, 'Refund');
  await press(page, 'One more of Pandesal');
  await page.getByLabel('Return reason *').fill('Burnt');
  await press(page, 'Confirm Return & Restock');
  await page.getByText('−₱4.00').last().waitFor();

  await backToTill(page);
  await openFromTill(page, 'Cashbox');
  await page.getByText('Hand Over Cash', { exact: true }).first().click();
  // Sales of 3 and 1 pieces bring ₱16, and the return takes ₱4 back.
  await page.getByText('₱12.00').first().waitFor();
  await page.getByLabel('Cash counted').fill('10');
  // Asked for because 10 is counted where 12 is due.
  await page.getByLabel('What happened?').fill('Nobody knows');
  await press(page, 'Take ₱10.00');
  await page.getByText('Approved', { exact: true }).waitFor();
  await backToTill(page);
  // Sold after the hand-over, so it adds to what was sold but not to the 12 that were due.
  await sell(page, 1);

  const home = await (await browser.newContext(englishPhone)).newPage();
  await home.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(home, owner);
  await home.goto(`${baseUrl}/korvel/pos`);
  for (const device of [page, home]) await seesOn(device, STOCK - 4, '₱4.00');
  // Stock: 40 less the 5 sold, plus 1 returned, is 36. Sold is 5 × ₱4, before the return is taken
  // off.
  const expected = { stock: STOCK - 4, sold: 20, returned: 4, due: 12, given: 10 };
  let counted: unknown;
  // Each kind of record goes to the cloud on its own.
  await until('the cloud counts the same', async () => {
    // The queries for the stock and the hand-over have no filter and must find one row at most, so
    // a second product or hand-over in this story would make them fail.
    [counted] = await sql(`select
      (select current_stock::int from korvel_inventory) as stock,
      (select sum(total)::int from korvel_transactions where status <> 'voided') as sold,
      (select sum(amount)::int from korvel_sale_refunds) as returned,
      (select record -> 'expectedCash' from korvel_remittances) as due,
      (select record -> 'actualRemittance' from korvel_remittances) as given`);
    // A wait that runs out is swallowed after this, so that the assertion below can show the last
    // figures next to the expected ones.
    return isDeepStrictEqual(counted, expected);
  }).catch(() => undefined);
  assert.deepEqual(counted, expected);
}

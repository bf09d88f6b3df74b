import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { cloudSwitches } from './steps/cloudSwitches';
import { englishPhone } from './steps/screens';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A stranger orders by a shop’s link, joins its cards and pays their utang: once, also when the answer and the page get lost';

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { sql, set, calm } = cloudSwitches(cloud);
  const [business, branch, product, portal] = Array.from({ length: 4 }, randomUUID);
  const place = `'${business}', '${branch}'`;
  for (const [table, columns, values] of [
    ['korvel_businesses', 'id, business_name', `'${business}', 'Tinapay'`],
    ['korvel_branches', 'business_id, id, branch_name', `${place}, 'Main'`],
    [
      'korvel_products',
      'business_id, branch_id, id, name, unit, selling_price',
      `${place}, '${product}', 'Pandesal', 'pc', 5`,
    ],
    [
      'korvel_inventory',
      'business_id, branch_id, product_id, local_id, current_stock, entered_at',
      `${place}, '${product}', '${product}:base', 40, now()`,
    ],
    [
      'korvel_online_stores',
      'business_id, branch_id, slug, display_name, status, settings',
      `${place}, 'tinapay', 'Tinapay', 'published', '{"theme": {"template": "warm", "accent_color": "#F59E0B", "grid_columns": 2}}'`,
    ],
    [
      'korvel_online_publications',
      'business_id, branch_id, product_id, title, price, published',
      `${place}, '${product}', 'Pandesal', 5, true`,
    ],
    [
      'korvel_customer_registration_portals',
      'business_id, branch_id, id, public_token, status',
      `${place}, gen_random_uuid(), '${portal}', 'active'`,
    ],
    [
      'korvel_customer_reward_programs',
      'business_id, branch_id, id, program_type, program_name, status, public_registration_enabled',
      `${place}, gen_random_uuid(), 'points', 'Suki', 'active', true`,
    ],
  ]) {
    await sql(`insert into ${table} (${columns}) values (${values})`);
  }

  // The owner's own phone has the app, which answers every other address without a network.
  const device = await browser.newContext(englishPhone);
  const page = await device.newPage();
  await page.goto(baseUrl);
  await page.evaluate(() => navigator.serviceWorker.ready);
  const press = (label: string | RegExp) => page.getByRole('button', { name: label }).click();

  await page.goto(`${baseUrl}/korvel/shop/tinapay`);
  // The page looks as its owner has designed it.
  await page.setViewportSize({ width: 1000, height: 800 });
  const columns = await page
    .getByRole('listitem')
    .first()
    .locator('..')
    .evaluate((list) => getComputedStyle(list).gridTemplateColumns.split(' ').length);
  assert.equal(columns, 2);
  await page.setViewportSize({ width: 390, height: 844 });
  await press('Add: Pandesal');
  await press('One more of Pandesal');
  await page.reload();
  await press(/View order/);
  await page.getByLabel('Your name').fill('Jun');
  await page.getByLabel('Your phone number').fill('0917 222 3333');
  await set({ faults: [{ on: 'korvel-online-storefront', outcome: 'lose the answer' }] });
  await press('Send the order');
  await page.getByText('No answer came.').waitFor();
  await calm();
  await page.reload();
  await page.getByText('Pending Store Approval').waitFor();
  assert.equal(await page.getByRole('button', { name: /View order/ }).count(), 0);
  assert.deepEqual(await sql('select total::int from korvel_online_orders'), [{ total: 10 }]);
  // Something was forgotten: the first order, and what is to be paid for it, stay on the page.
  await press('Add: Pandesal');
  await press(/View order/);
  await page.getByLabel('Your name').fill('Jun');
  await page.getByLabel('Your phone number').fill('0917 222 3333');
  await set({ faults: [{ on: 'korvel-online-storefront', outcome: 'lose the answer' }] });
  await press('Send the order');
  await page.getByText('No answer came.').waitFor();
  await calm();
  // And something more, before anybody knows whether that order stands: it does, and isn't ordered again with what came to it.
  await press('Close');
  await press('One more of Pandesal');
  await press(/View order/);
  await press('Send the order');
  await page.getByText('What you had sent before has arrived.').waitFor();
  assert.deepEqual(await sql('select total::int from korvel_online_orders order by 1'), [
    { total: 5 },
    { total: 10 },
  ]);
  await press('View order · 1 item');
  await page.reload();
  await page.getByText('Pending Store Approval').nth(1).waitFor();

  // A server that knows the app alone sends strangers on, to the same address.
  await page.goto(
    `${baseUrl}/pages/rewards-register.html?at=${encodeURIComponent(`/korvel/rewards-register?portal=${portal}`)}`,
  );
  await page.getByLabel('Full name').fill('Jun');
  await page.getByLabel('Mobile number').fill('0917 222 3333');
  assert.match(page.url(), /\/korvel\/rewards-register\?portal=/);
  await set({ faults: [{ on: 'korvel_public_register_customer_rewards', outcome: 'lose the answer' }] });
  await press('Register for Selected Cards');
  // The page looks before it says that something failed.
  await page.getByRole('img', { name: /card of Jun/ }).waitFor();
  await calm();
  // A customer who scans the poster again wants to see their points.
  await page.goto(`${baseUrl}/korvel/rewards-register?portal=${portal}`);
  await page.getByRole('link', { name: 'Open it' }).click();
  await page.getByRole('img', { name: /card of Jun/ }).waitFor();
  await until(
    'the card is in the customer book',
    async () => (await sql('select from korvel_customers')).length === 1,
  );

  // The card is made, and the plan that was chosen with it gets lost: its page asks for it again.
  const plans = [{ id: 'gold', label: 'Gold', price: 500, durationMonths: 12, cycle: 'annual' }];
  await sql(`insert into korvel_customer_reward_programs (
    business_id, branch_id, id, program_type, program_name, status, public_registration_enabled, configuration
  ) values (${place}, gen_random_uuid(), 'membership', 'Suki Club', 'active', true, '${JSON.stringify({ plans, benefits: ['10% off bread', 'First in line'] })}')`);
  await page.goto(`${baseUrl}/korvel/rewards-register?portal=${portal}`);
  await press('Somebody else joins');
  // Nobody pays for a membership without reading what it gives.
  await page.getByText('10% off bread · First in line').waitFor();
  await page.getByText('Suki Club').click();
  // There is one plan, and one way to pay: both are chosen already.
  await page.getByLabel('Full name').fill('Lia');
  await page.getByLabel('Mobile number').fill('0917 444 5555');
  await set({ faults: [{ on: 'korvel_public_choose_membership_plan', outcome: 'refuse' }] });
  await press('Register for Selected Cards');
  await page.getByText('Your plan was not sent. Choose it here.').waitFor();
  await calm();
  await press('Submit membership plan');
  await page.getByText('Pending confirmation: Gold').waitFor({ state: 'attached' });
  assert.equal(await page.getByText('Your plan was not sent. Choose it here.').count(), 0);
  await sql("delete from korvel_customers where customer_name = 'Lia'");
  await page.goto(`${baseUrl}/korvel/rewards-register?portal=${portal}`);
  await page.getByText('Jun').locator('..').getByRole('link', { name: 'Open it' }).click();
  await page.getByRole('img', { name: /card of Jun/ }).waitFor();

  // A customer who has paid their utang must not be told that it was not sent.
  const owed = `${place}, (select id from korvel_customers), now()`;
  const account = randomUUID();
  await sql(`insert into korvel_credit_accounts (business_id, branch_id, customer_id, created_at, id, credit_limit)
    values (${owed}, '${account}', 500)`);
  await sql(`insert into korvel_credit_transactions (
    business_id, branch_id, customer_id, created_at, id, credit_account_id, type, description, amount
  ) values (${owed}, gen_random_uuid(), '${account}', 'charge', 'Pandesal', 50)`);
  await page.reload();
  await press('Pay now');
  await set({ faults: [{ on: 'korvel_public_submit_credit_payment', outcome: 'lose the answer' }] });
  await press('Send to the shop');
  await page.getByText('Counter payment request saved.').waitFor();
}

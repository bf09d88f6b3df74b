import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { cloudSwitches } from './steps/cloudSwitches';
import { scan } from './steps/scan';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A customer pays with points and a gift card: each is used once, also when the cloud’s answer gets lost';

const owner = { email: 'ana@tinapay.example', password: 'kapeniana1' };

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { sql, set, calm } = cloudSwitches(cloud);
  const device = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await device.newPage();
  const press = (label: string | RegExp) =>
    page.getByRole('button', { name: label, exact: true }).last().click();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Ana Cruz', name: 'Tinapay', account: owner });
  const branch = await until('the branch is in the cloud', async () => {
    const [found] = await sql<{ id: string; business_id: string }>(
      'select id, business_id from korvel_branches',
    );
    return found;
  });

  const place = `'${branch.business_id}', '${branch.id}'`;
  const [marya, program, pass] = [randomUUID(), randomUUID(), randomUUID()];
  const reward = { id: 'off', name: '₱20 off', rewardType: 'discount', discountAmount: 20, requirement: 20 };
  const configuration = { catalog: [{ ...reward, usage: 'unlimited', active: true }] };
  for (const [table, columns, values, id = randomUUID()] of [
    ['korvel_customers', 'customer_name', "'Marya'", marya],
    [
      'korvel_customer_reward_programs',
      'program_type, program_name, status, configuration',
      `'points', 'Suki', 'active', '${JSON.stringify(configuration)}'`,
      program,
    ],
    [
      'korvel_customer_program_enrollments',
      'customer_id, program_id, card_number, status, joined_at',
      `'${marya}', '${program}', 'ZDR-1', 'active', now()`,
    ],
    [
      'korvel_loyalty_entries',
      'customer_id, action, points_delta, created_at',
      `'${marya}', 'earned', 30, now()`,
    ],
    ['korvel_customer_passes', 'customer_id, public_token', `'${marya}', '${pass}'`],
    ['korvel.stored_value_codes', 'type, code, amount', "'gift_card', 'PASKO-7K2M9Q', 50"],
  ]) {
    await sql(
      `insert into ${table} (id, business_id, branch_id, ${columns}) values ('${id}', ${place}, ${values})`,
    );
  }

  await page.goto(`${baseUrl}/korvel/pos`);
  await page.getByLabel('Scan or search').waitFor();
  await scan(page, '4801234567890');
  await press('Add product');
  await page.getByLabel('Product Name').fill('Pandesal');
  await page.getByLabel('Retail Price').fill('80');
  await page.getByLabel('Opening Stock').fill('5');
  await press('Save product');
  await page.getByRole('button', { name: 'Charge ₱80.00' }).waitFor();

  // Her card may still be on its way to this till.
  await until('the till knows the card', async () => {
    await scan(page, `https://korvel.example/loyalty-check?pass=${pass}`);
    const claim = page.getByRole('button', { name: 'Claim Reward', exact: true });
    return claim.waitFor({ timeout: 1500 }).then(
      () => true,
      // The last one is the area around the sheet, which may cover its middle.
      () =>
        page
          .getByRole('button', { name: 'Close', exact: true })
          .first()
          .click()
          .then(() => false),
    );
  });
  await press('Claim Reward');
  await press('Add to this sale');
  await page.getByRole('button', { name: 'Charge ₱60.00' }).waitFor();
  // She goes back for milk. Her code holds for half an hour, and is used up with the sale that waits for her.
  await press(/^Cart \(/);
  await press('Park');
  await until('the reward is used up with the parked sale', async () => {
    const [claim] = await sql<{ status: string }>('select status from korvel_reward_claims');
    return claim?.status === 'redeemed';
  });
  await sql(`update korvel_reward_claims set expires_at = now() - interval '1 hour'`);
  await press('Parked (1)');
  await press(/Pandesal ×1$/);
  await press('Continue');
  await page.getByRole('button', { name: 'Charge ₱60.00' }).waitFor();
  await scan(page, 'PASKO-7K2M9Q');
  await press('Look up');
  await page.getByText('Split allocation is complete.').waitFor();

  await set({ faults: [{ on: '*', outcome: 'lose the answer' }] });
  await press('Complete Sale');
  await page.getByText('The sale was not completed').waitFor();
  await calm();
  await press('Complete Sale');
  await page.getByText(/^RCP-.*-0001$/).waitFor();
  const used = await sql(`
    select (select count(*)::int from korvel_reward_claims where status = 'redeemed') as claims,
      (select count(*)::int from korvel.stored_value_uses) as codes,
      (select sum(points_delta)::int from korvel_loyalty_entries) as points`);
  assert.deepEqual(used, [{ claims: 1, codes: 1, points: 10 }]);

  // The last of her points buys a pandesal, at the desk: it leaves the shelf as well.
  const free = { rewardType: 'product', posItemReference: 'Pandesal' };
  await sql(`
    insert into korvel_reward_claims (business_id, branch_id, customer_id, program_type, reward_name, reward_type, claim_code,
      status, requirement, snapshot, expires_at)
    values (${place}, '${marya}', 'points', 'Free pandesal', 'product', 'VAL-LIBRE1', 'pending', 10, '${JSON.stringify(free)}',
      now() + interval '1 hour')`);
  await page.goto(`${baseUrl}/korvel/loyalty`);
  await page.getByRole('tab', { name: 'Claims' }).click();
  await page.getByLabel('Reward code').fill('VAL-LIBRE1');
  await press('Look up');
  await press('Give it out');
  await page.getByText('0 points remaining.').waitFor();
  await until('the cloud has both pandesal out of stock', async () => {
    const [stock] = await sql<{ sold: number }>(`
      select sum(quantity_delta)::int as sold from korvel_inventory_movements where type = 'sale'`);
    return stock?.sold === -2;
  });
}

import { randomUUID } from 'node:crypto';
import { appKept } from './steps/appKept';
import { cloudSwitches } from './steps/cloudSwitches';
import { look } from './steps/look';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name = 'An owner of two branches pays everybody in one go';

const owner = { email: 'nena@tindahan.example', password: 'manyshelves1' };

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { sql } = cloudSwitches(cloud);
  const page = await (await browser.newContext(englishPhone)).newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await appKept(page);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Nena', name: 'Tindahan ni Nena', account: owner });
  const main = () => sql<{ id: string; business_id: string }>('select id, business_id from korvel_branches');
  await until('the shop is in the cloud', async () => (await main()).length);
  const [{ id: mainId = '', business_id: business = '' } = {}] = await main();

  // The manager of the second branch has entered their own people, on another device.
  const bayan = randomUUID();
  await sql(
    `insert into korvel_branches (id, business_id, branch_name) values ('${bayan}', '${business}', 'Bayan')`,
  );
  const grants = { [mainId]: { [bayan]: { employees: true, attendance: true, payroll: true } } };
  await sql(
    `update korvel_businesses set settings = jsonb_set(coalesce(settings, '{}'), '{receiptProfile}',
       coalesce(settings -> 'receiptProfile', '{}') || '${JSON.stringify({ workspaceMainVisibility: grants })}')`,
  );
  const pay = { salaryType: 'fixed_salary', salaryAmount: 6000, paySchedule: 'semi_monthly' };
  for (const [fullName, branch] of [
    ['Ana Cruz', mainId],
    ['Ben Lim', bayan],
  ]) {
    const id = randomUUID();
    await sql(
      `insert into korvel_employees (id, business_id, branch_id, full_name, payroll_enabled, attendance_enabled, hired_at)
         values ('${id}', '${business}', '${branch}', '${fullName}', true, false, '2026-01-05')`,
    );
    await sql(
      `insert into korvel_personnel_files (id, business_id, branch_id, record, updated_at)
         values ('${id}', '${business}', '${branch}', '${JSON.stringify(pay)}', now())`,
    );
  }

  await page.goto(`${baseUrl}/korvel/payroll`);
  await page.getByText('Ana Cruz').first().waitFor();
  await page.getByLabel('Choose branch to view').click();
  await page.getByText('All visible branches').last().click();
  await page.getByText('Ben Lim').first().waitFor();
  await page.getByText('2 of 2 selected').waitFor();
  await look(page);
  await page.getByRole('button', { name: /^Release ₱/ }).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Release/ })
    .click();
  const paid = () => sql('select from korvel_payroll_records where record::text like \'%"paid"%\'');
  await until('both were paid', async () => (await paid()).length === 2);
}

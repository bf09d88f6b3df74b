import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { StoryContext } from './story';

export const name = 'An owner opens a business without a network; the cloud gets it later, once';

const PROCEDURE = 'ortano_create_passwordless_owner_workspace_v1';

async function createBusiness(page: Page, vertical: string, businessName: string) {
  await page.getByLabel(`Choose ${vertical}`).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('textbox').nth(0).fill('Ana Cruz');
  await page.getByRole('textbox').nth(1).fill(businessName);
  await page.getByRole('button', { name: 'Create my business' }).click();
  await page.waitForURL('**/korvel/dashboard');
}

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  assert(cloud);
  const control = (method: string, path = '', body?: object) =>
    fetch(`${cloud.controlUrl}${path}`, { method, body: body && JSON.stringify(body) }).then((answer) =>
      answer.json(),
    );
  const businesses = () =>
    control('POST', '/sql', {
      sql: `select business.id, business_name, business_vertical, settings -> 'receiptProfile' ->> 'country' as country,
              (select count(*)::int from korvel_users where business_id = business.id and role_id = 'owner') as owners
            from korvel_businesses business order by business.created_at`,
    }) as Promise<Array<Record<string, unknown> & { id: string }>>;
  const until = async (count: number) => {
    for (let tries = 0; tries < 100; tries += 1) {
      const rows = await businesses();
      if (rows.length >= count && rows.every((row) => row.country)) return rows;
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
    return businesses();
  };

  await control('PATCH', '', { offline: true });
  const context = await browser.newContext({ locale: 'en-PH' });
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await page.getByText('English', { exact: true }).click();
  await createBusiness(page, 'Quimba', 'Lutong Ana');

  // It is there after a restart, and a second one beside it takes nothing away.
  await page.goto(`${baseUrl}/korvel/onboarding?mode=add`);
  await createBusiness(page, 'Brelis', 'Ganda ni Ana');
  await page.goto(`${baseUrl}/korvel/select-business`);
  await page.getByText('Lutong Ana').waitFor();
  await page.getByText('Ganda ni Ana').waitFor();

  // The network comes back, but the first answer of the cloud is lost on its way.
  await control('PATCH', '', {
    offline: false,
    faults: [{ on: PROCEDURE, outcome: 'lose the answer', times: 1 }],
  });
  await page.reload();
  await page.getByText('Lutong Ana').waitFor();
  await page.waitForTimeout(2000);
  await page.reload();
  const rows = await until(2);
  assert.deepEqual(
    rows.map(({ id: _, ...row }) => row),
    [
      { business_name: 'Lutong Ana', business_vertical: 'resto', country: 'Philippines', owners: 1 },
      { business_name: 'Ganda ni Ana', business_vertical: 'salon', country: 'Philippines', owners: 1 },
    ],
  );
  for (const { id } of rows) await page.getByText(id).first().waitFor();
  await context.close();
}

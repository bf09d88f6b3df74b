import assert from 'node:assert/strict';
import { cloudSwitches } from './steps/cloudSwitches';
import { englishPhone } from './steps/screens';
import { enterNewAccount, setUpBusiness } from './steps/setUpBusiness';
import { signInAsOwner } from './steps/signIn';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'The network comes: an owner’s businesses reach the cloud by themselves, once, and she adds an e-mail';

const owner = { email: 'ana@kape.example', password: 'kapeniana1' };

interface Business {
  id: string;
  branch: string;
  name: string;
  vertical: string;
  country: string | null;
  owners: number;
}

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const { set, calm, sql } = cloudSwitches(cloud);
  const businesses = () =>
    sql<Business>(
      `select business.id, branch.id as branch, business_name as name,
              business.business_vertical as vertical,
              settings -> 'receiptProfile' ->> 'country' as country,
              (select count(*)::int from korvel_users where business_id = business.id and role_id = 'owner') as owners
       from korvel_businesses business left join korvel_branches branch on branch.business_id = business.id
       order by business_name`,
    );

  await set({ offline: true });
  const context = await browser.newContext(englishPhone);
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Quimba', owner: 'Ana Cruz', name: 'Lutong Ana' });
  await page.goto(`${baseUrl}/korvel/onboarding?mode=add`);
  await setUpBusiness(page, { edition: 'Brelis', owner: 'Ana Cruz', name: 'Ganda ni Ana' });
  await page.goto(`${baseUrl}/korvel/select-business`);
  await page.getByText('Lutong Ana').waitFor();

  // Both tabs will hear of the network, and one of them opens her account.
  const beside = await context.newPage();
  await beside.goto(`${baseUrl}/korvel/dashboard`);
  await beside.getByText('Ganda ni Ana').last().waitFor();

  // The cloud can be reached again, but its first answer is lost on the way.
  const creation = 'ortano_create_passwordless_owner_workspace_v1';
  await set({ offline: false, faults: [{ on: creation, outcome: 'lose the answer', times: 1 }] });
  const arrived = await until(
    'both businesses are in the cloud with their details',
    async () => {
      const rows = await businesses();
      return rows.length >= 2 && rows.every(({ country }) => country) && rows;
    },
    40_000,
  );
  assert.deepEqual(
    arrived.map(({ id: _id, branch: _branch, ...business }) => business),
    [
      { name: 'Ganda ni Ana', vertical: 'salon', country: 'Philippines', owners: 1 },
      { name: 'Lutong Ana', vertical: 'resto', country: 'Philippines', owners: 1 },
    ],
  );
  // The cloud has what the device made, under the same ids: under others, each business would stand here
  // twice.
  await page.reload();
  await page.getByText('Lutong Ana').waitFor();
  for (const name of ['Lutong Ana', 'Ganda ni Ana']) assert.equal(await page.getByText(name).count(), 1);

  await page.getByRole('button', { name: 'Add an email and password' }).click();
  await enterNewAccount(page, { ...owner, email: 'Ana@kape.example' });
  const save = page.getByRole('button', { name: 'Save email and password' });
  await set({ faults: [{ on: 'user', outcome: 'lose the answer' }] });
  await save.click();
  await page.getByText('Connection issue.').waitFor();
  await calm();
  await save.click();
  await page.getByText('You can log in anywhere now').waitFor();
  assert.deepEqual(await businesses(), arrived);
  const [account] = await sql<{ businesses: number }>(
    `select count(distinct business_id)::int as businesses from korvel_users
     join auth.users on auth.users.id = auth_user_id where auth.users.email = '${owner.email}'`,
  );
  assert.equal(account?.businesses, 2);

  const elsewhere = await (await browser.newContext(englishPhone)).newPage();
  await elsewhere.goto(`${baseUrl}/korvel/login`);
  await signInAsOwner(elsewhere, owner);
}

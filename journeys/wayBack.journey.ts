import assert from 'node:assert/strict';
import { openMenu } from './steps/openMenu';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import { signIn } from './steps/signIn';
import { signUpElsewhere } from './steps/signUpElsewhere';
import type { StoryContext } from './story';

export const name = 'A store without an email survives another login on its phone, and opens again';

const guest = { email: 'ana@kape.example', password: 'kapeniana1' };

export async function run({ browser, baseUrl, cloud }: StoryContext): Promise<void> {
  const context = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await context.newPage();
  await page.goto(baseUrl);
  await page.getByRole('button', { name: 'Open business workspace' }).press('Enter');
  await page.getByRole('button', { name: 'Set up a new business' }).click();
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Nena Cruz', name: 'Aling Nena' });
  const menu = await openMenu(page);

  await signUpElsewhere(cloud, guest);
  await page.goto(`${baseUrl}/korvel/login?skipRestore=1`);
  await signIn(page, guest);
  await page.getByText(/^Aling Nena is open on this device without an email/).waitFor();
  await page.getByRole('button', { name: 'Log out & continue' }).click();
  await page.waitForURL('**/korvel/no-account?email=ana%40kape.example');

  await page.goto(`${baseUrl}/korvel/login?skipRestore=1`);
  await page.getByRole('button', { name: /^Aling Nena/ }).click();
  await page.waitForURL('**/korvel/dashboard');
  assert.deepEqual(await openMenu(page), menu);
  await context.close();
}

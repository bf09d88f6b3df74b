import type { Page } from 'playwright-core';
import type { Account } from './setUpBusiness';

/** Signs in on the open login page. */
export async function signIn(page: Page, { email, password }: Account): Promise<void> {
  await page.getByRole('textbox', { name: 'Email' }).fill(email);
  await page.getByLabel('PIN or password').fill(password);
  await page.getByRole('button', { name: 'Log in', exact: true }).click();
}

/** An owner comes home at once. */
export async function signInAsOwner(page: Page, account: Account): Promise<void> {
  await signIn(page, account);
  await page.waitForURL('**/korvel/dashboard');
}

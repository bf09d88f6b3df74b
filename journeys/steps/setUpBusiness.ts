import type { Page } from 'playwright-core';

const buttons = {
  English: { next: 'Continue', create: 'Create my business' },
  Filipino: { next: 'Ituloy', create: 'Buksan ang negosyo ko' },
} as const;

export interface NewBusiness {
  /** The edition, by the name on its card. */
  edition: string;
  owner: string;
  name: string;
  language?: keyof typeof buttons;
  /** Without it the business opens on this device only. */
  account?: Account;
}

export interface Account {
  email: string;
  password: string;
}

/** The e-mail, and the password twice. */
export async function enterNewAccount(page: Page, { email, password }: Account): Promise<void> {
  await page.getByRole('textbox', { name: 'Email' }).fill(email);
  for (const label of ['Password', 'Password again']) {
    await page.getByLabel(label, { exact: true }).fill(password);
  }
}

/** Leads from the open onboarding page to the new business's dashboard. */
export async function setUpBusiness(
  page: Page,
  { edition, owner, name, language = 'English', account }: NewBusiness,
): Promise<void> {
  const { next, create } = buttons[language];
  // The page before may lie below, with a choice of its own.
  const card = page.getByRole('radio', { name: new RegExp(`^(Choose|Piliin ang) ${edition}$`) });
  await card.waitFor();
  await page.getByText(language, { exact: true }).last().click();
  await card.click();
  await page.getByRole('button', { name: next }).click();
  await page.getByRole('textbox').nth(0).fill(owner);
  await page.getByRole('textbox').nth(1).fill(name);
  if (account) {
    await page.getByRole('radio', { name: 'With an email and password' }).click();
    await page.getByRole('button', { name: next }).click();
    await enterNewAccount(page, account);
  }
  await page.getByRole('button', { name: create }).click();
  await page.waitForURL('**/korvel/dashboard');
}

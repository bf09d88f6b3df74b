import type { Page } from 'playwright-core';

const buttons = {
  English: { next: 'Continue', create: 'Create my business' },
  Filipino: { next: 'Magpatuloy', create: 'Buksan ang negosyo ko' },
} as const;

export interface NewBusiness {
  /** The edition, by the name on its card. */
  edition: string;
  owner: string;
  name: string;
  language?: keyof typeof buttons;
}

/** From the open onboarding page to the new business's dashboard. */
export async function setUpBusiness(
  page: Page,
  { edition, owner, name, language = 'English' }: NewBusiness,
): Promise<void> {
  const { next, create } = buttons[language];
  await page.getByText(language, { exact: true }).click();
  await page.getByLabel(`Choose ${edition}`).click();
  await page.getByRole('button', { name: next }).click();
  await page.getByRole('textbox').nth(0).fill(owner);
  await page.getByRole('textbox').nth(1).fill(name);
  await page.getByRole('button', { name: create }).click();
  await page.waitForURL('**/korvel/dashboard');
}

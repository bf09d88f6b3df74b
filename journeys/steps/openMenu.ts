import type { Page } from 'playwright-core';

/** Opens the menu and answers its entries, as whoever is signed in here sees them. */
export async function openMenu(page: Page): Promise<string[]> {
  // Screens below in the stack keep theirs, unseen.
  await page
    .getByLabel(/^(Open menu|Buksan ang menu)$/)
    .filter({ visible: true })
    .click();
  const menu = page.getByRole('navigation', { name: 'Main menu' }).last();
  await menu.waitFor();
  return (await menu.innerText()).split('\n');
}

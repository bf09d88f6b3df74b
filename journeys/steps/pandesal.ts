import type { Page } from 'playwright-core';

// A shop that sells one thing, for 4 pesos a piece.

export const press = (page: Page, label: string | RegExp): Promise<void> =>
  page
    .getByRole('button', { name: label, exact: typeof label === 'string' })
    .last()
    .click();

export const tileOf = (page: Page) => page.getByRole('button', { name: 'Add Pandesal to cart' });

/** Adds the first product, from the till's empty shelf. */
export async function bake(page: Page, baseUrl: string, pieces: number): Promise<void> {
  await page.goto(`${baseUrl}/korvel/pos`);
  await press(page, 'Add your first product');
  await page.getByLabel('Product Name').fill('Pandesal');
  await page.getByLabel('Retail Price').fill('4');
  await page.getByLabel('Opening Stock').fill(String(pieces));
  await press(page, 'Save product');
  await tileOf(page).waitFor();
}

export async function addPandesal(page: Page, pieces: number): Promise<void> {
  for (let piece = 0; piece < pieces; piece += 1) await tileOf(page).click();
}

export async function pay(page: Page): Promise<void> {
  await press(page, /^Charge ₱/);
  await press(page, 'Complete Sale');
  await page.getByText(/^RCP-/).waitFor();
}

export async function sell(page: Page, pieces: number): Promise<void> {
  await addPandesal(page, pieces);
  await pay(page);
  await press(page, 'New Sale');
}

/** Inside the app: on a busy machine each page that is loaded anew takes seconds. */
export async function openFromTill(page: Page, label: string): Promise<void> {
  await press(page, /^Open .* actions$/);
  await press(page, label);
}

export async function backToTill(page: Page): Promise<void> {
  while (!page.url().endsWith('/korvel/pos')) {
    await page.goBack();
    // When a layer over the page closes, the address below it shows for a moment.
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 200)));
  }
  await tileOf(page).waitFor();
}

/** Waits until a device whose till is open says so much is left on the shelf, and has to be in the drawer. */
export async function seesOn(page: Page, pieces: number, cash: string): Promise<void> {
  await tileOf(page).getByText(`${pieces} pcs`).waitFor();
  await openFromTill(page, 'Cashbox');
  const drawer = new RegExp(`Expected Cash\\s*${cash}`);
  await page.locator('body').filter({ hasText: drawer }).waitFor();
}

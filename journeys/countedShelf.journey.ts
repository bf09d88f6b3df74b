/*
 * Fills a hardware shop from the starter shelf, counts 30 of its 95 products with the keyboard
 * alone, and then checks that a label dialog can be reached and closed from a product. The count
 * depends on Enter moving the focus on, even to lines below the edge of the screen.
 */
import assert from 'node:assert/strict';
import { setUpBusiness } from './steps/setUpBusiness';
import { until } from './steps/until';
import type { StoryContext } from './story';

export const name =
  'A hardware store counts a new shelf by keys alone, past the edge of the screen, and prints a label';
export const cloud = false;

/** More than a screen shows. */
const COUNTED = 30;

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const context = await browser.newContext({ viewport: { width: 1180, height: 820 }, locale: 'en-US' });
  const page = await context.newPage();
  // Takes the last match, since a dialog or a later panel may repeat a label that the page beneath
  // already has.
  const press = (label: string | RegExp) => page.getByRole('button', { name: label }).last().click();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Dastro', owner: 'Rogelio Cruz', name: 'Cruz Hardware' });

  await page.goto(`${baseUrl}/korvel/inventory`);
  await press('Starter shelf');
  await press(/^Select all shown/);
  await press(/^Add selected/);
  await press('Count stock');
  const fields = page.getByRole('textbox', { name: /^Actual count of/ });
  // The one click of the count: from here on the focus moves by Enter.
  await fields.first().click();
  for (let line = 0; line < COUNTED; line += 1) {
    await page.keyboard.type('23');
    await page.keyboard.press('Enter');
  }
  await page.getByText(`Counted: ${COUNTED} of 95`).waitFor();
  // Empty fields are lines not yet counted and are left out. Had Enter stayed on a line, that
  // field would hold 2323 and show up here.
  const counts = await fields.evaluateAll((all) => all.map((field) => (field as HTMLInputElement).value));
  assert.deepEqual(
    counts.filter((count) => count && count !== '23'),
    [],
  );

  // A dialog that was made before the form which it belongs to lies over it all the same.
  await page.goto(`${baseUrl}/korvel/inventory`);
  await page.getByText('Angle Bar, 1 × 1 × 3 mm 6 m').click();
  await press('Print label');
  // Playwright clicks only what would really receive the click, so this fails if the product's
  // form covers the dialog.
  await page.getByRole('dialog', { name: 'Print barcode' }).getByRole('button', { name: 'Cancel' }).click();
  await until('the stock of the product is there again', async () => {
    return !(await page.getByRole('dialog', { name: 'Print barcode' }).isVisible());
  });
  await context.close();
}

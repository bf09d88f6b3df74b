import assert from 'node:assert/strict';
import { openMenu } from './steps/openMenu';
import { press } from './steps/pandesal';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name =
  'The Back key of a phone closes what lies over a page, asks about what is half typed, and then leaves the page';
export const cloud = false;

async function followsLinkOnSheet({ browser, baseUrl }: StoryContext): Promise<void> {
  const context = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Plenbo', owner: 'Ben Cruz', name: 'Agrivet ni Ben' });
  await openMenu(page);
  await page.getByText('Customers', { exact: true }).last().click();
  await page.getByText('Customers', { exact: true }).last().click();
  await page.waitForURL('**/korvel/customers');
  await press(page, 'Add customer');
  await page.getByLabel('Name', { exact: true }).fill('Mang Ben');
  await press(page, 'Save customer');
  const note = page.getByPlaceholder('Add a note');
  await note.fill('Calls back on Monday');
  await press(page, 'New quotation');
  await page.waitForURL('**/korvel/pos?**');
  await note.waitFor({ state: 'hidden' });

  // The sheet lies there again, with what was half typed on it.
  await page.goBack();
  await note.waitFor();
  assert.equal(await note.inputValue(), 'Calls back on Monday');
  await page.goBack();
  await press(page, 'Leave');
  await note.waitFor({ state: 'hidden' });
  assert.equal(new URL(page.url()).pathname, '/korvel/customers');

  // The same on a page that was opened by its address: it is as it was left, with what was searched there.
  await page.reload();
  const search = page.getByPlaceholder('Name or phone');
  await search.fill('ben');
  await press(page, /Mang Ben/);
  await press(page, 'New quotation');
  await page.waitForURL('**/korvel/pos?**');
  await page.goBack();
  await note.waitFor();
  assert.equal(await search.inputValue(), 'ben');
  await context.close();
}

export async function run(story: StoryContext): Promise<void> {
  const { browser, baseUrl } = story;
  await followsLinkOnSheet(story);
  const context = await browser.newContext({ ...englishPhone, serviceWorkers: 'block' });
  const page = await context.newPage();
  const isAt = (route: string) => assert.equal(new URL(page.url()).pathname, route);
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Korvel', owner: 'Nena Cruz', name: 'Aling Nena' });

  // The first page of all: below it there is nothing to go back to.
  await page.goto(`${baseUrl}/korvel/pos`);
  await press(page, 'Add your first product');
  const field = page.getByLabel('Product Name');
  await field.waitFor();
  await page.goBack();
  await field.waitFor({ state: 'hidden' });
  isAt('/korvel/pos');

  await press(page, 'Add your first product');
  await field.fill('Pandesal');
  await page.goBack();
  await page.getByText('Leave without saving?').waitFor();
  await page.goBack();
  await page.getByText('Leave without saving?').waitFor({ state: 'hidden' });
  assert.equal(await field.inputValue(), 'Pandesal');
  await page.goBack();
  await press(page, 'Leave');
  await field.waitFor({ state: 'hidden' });

  // A page that was opened in between leaves nothing behind that would have to be gone through again.
  await page.getByText('Home', { exact: true }).last().click();
  await page.waitForURL('**/korvel/dashboard');
  await page.getByText('Customers', { exact: true }).last().click();
  await page.waitForURL('**/korvel/customers');
  await press(page, 'Add customer');
  await page.getByRole('dialog').waitFor();
  await page.goBack();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  isAt('/korvel/customers');
  await page.goBack();
  await page.waitForURL('**/korvel/dashboard');
  await context.close();
}

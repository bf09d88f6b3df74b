import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { appKept } from './steps/appKept';
import { englishPhone } from './steps/screens';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name = 'A shop opens its app without a network, and finds every screen with the keyboard alone';
export const cloud = false;

async function focus(page: Page, label: string) {
  for (let stops = 0; stops < 60; stops += 1) {
    await page.keyboard.press('Tab');
    const focused = await page.evaluate(() => document.activeElement?.getAttribute('aria-label'));
    if (focused === label) return;
  }
  assert.fail(`The keyboard never reached "${label}".`);
}

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const context = await browser.newContext(englishPhone);
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition: 'Dastro', owner: 'Ben Reyes', name: 'Reyes Hardware' });
  await appKept(page);

  await context.setOffline(true);
  await page.reload();
  await page.getByTestId('korvel-screen-root').waitFor();
  assert.equal(await page.title(), 'Dastro');
  assert.equal(
    await page.locator('link[rel=manifest]').getAttribute('href'),
    '/manifests/dastro.webmanifest',
  );

  await focus(page, 'Open menu');
  await page.keyboard.press('Enter');
  await focus(page, 'Customers');
  await page.keyboard.press('Enter');
  await page.waitForURL('**/korvel/customers');
  await page.getByTestId('korvel-screen-root').last().waitFor();

  await focus(page, 'Open menu');
  await page.keyboard.press('Enter');
  // The drawer that was left may still be on its way out.
  const drawer = page.getByRole('navigation', { name: 'Main menu' }).last();
  await drawer.waitFor();
  await page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'detached' });
  assert.equal(
    await page.evaluate(() => document.activeElement?.getAttribute('aria-label')),
    'Open menu',
    'The drawer gives the focus back.',
  );

  // From the business app to a page outside of it, whose code has to be fetched first.
  await page.goto(`${baseUrl}/plenbo/gdrive-callback?state=a1`);
  await page.waitForFunction('document.body.innerText.length > 20');
  await context.close();
}

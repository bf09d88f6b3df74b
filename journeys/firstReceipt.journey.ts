import assert from 'node:assert/strict';
import { followWalkthrough, goToOwnShop } from './steps/followWalkthrough';
import { setUpBusiness } from './steps/setUpBusiness';
import type { StoryContext } from './story';

export const name =
  'Whoever never used a till taps what is lit, and comes from an empty shop to a printed receipt, in each kind of shop';
export const cloud = false;

const smallPhone = { viewport: { width: 360, height: 640 }, hasTouch: true, locale: 'en-PH' };

/** The trades by the names of their editions: goods, dishes, laundry by the kilo, services for patients. */
export const parts = ['Korvel', 'Pondro', 'Nubra', 'Solvani'];

export async function run({ browser, baseUrl }: StoryContext, edition = ''): Promise<void> {
  const context = await browser.newContext(smallPhone);
  const page = await context.newPage();
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await setUpBusiness(page, { edition, owner: 'Nena Cruz', name: 'Kay Nena', language: 'Filipino' });
  await page.getByRole('button', { name: 'Turuan mo ako' }).tap();
  let hasReloaded = false;
  await followWalkthrough(page, 'Marunong ka nang magbenta!', {
    isSlowTypist: true,
    async onStep(said) {
      if (hasReloaded || !said.includes('Singilin')) return;
      hasReloaded = true;
      await page.reload();
      await page.getByTestId('lit-control').waitFor();
    },
  });
  assert.ok(hasReloaded, edition);

  await goToOwnShop(page, 'Kay Nena');
  // Nothing of it counts: her own shop still waits for its first sale.
  await page.getByRole('button', { name: 'Turuan mo ako' }).waitFor();
}

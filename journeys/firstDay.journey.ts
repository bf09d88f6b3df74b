/*
 * Goes from the first screen to a finished sale on a small phone with Filipino labels and counts
 * each touch on the way. Afterwards it searches the shelf with everyday words and expects the
 * goods that are named otherwise.
 */
import assert from 'node:assert/strict';
import type { StoryContext } from './story';

export const name =
  'A beginner with a small phone sells one of 200 goods within 12 taps, counts none of them first, and finds the rest by the words of customers';
export const cloud = false;

const MOST_TAPS = 12;

export async function run({ browser, baseUrl }: StoryContext): Promise<void> {
  const smallPhone = { viewport: { width: 360, height: 740 }, hasTouch: true, locale: 'en-PH' };
  const page = await (await browser.newContext(smallPhone)).newPage();
  let taps = 0;
  // Counts after the tap has succeeded. Taps made on the page directly, like the one for the new
  // sale, stay out of the count.
  const tap = async (label: string | RegExp, role: 'button' | 'radio' = 'button') => {
    await page.getByRole(role, { name: label }).first().tap();
    taps += 1;
  };
  await page.goto(`${baseUrl}/korvel/onboarding`);
  await tap('Piliin ang Korvel', 'radio');
  await tap('Ituloy');
  // The two fields are found by their place, owner first and shop second. Filling one counts as a
  // single tap, however long the text.
  for (const [place, text] of ['Nena Cruz', 'Kay Nena'].entries()) {
    await page.getByRole('textbox').nth(place).fill(text);
    taps += 1;
  }
  await tap('Buksan ang negosyo ko');
  await tap('Magbenta');
  await tap('Pumili sa mga karaniwang paninda');
  await tap(/^Piliin lahat/);
  await tap(/^Idagdag ang napili/);
  await tap(/^Idagdag sa cart: Asin/);
  await tap(/^Singilin/);
  await tap('Tapusin ang benta');
  await page.getByText(/^RCP-/).waitFor();
  // The path above takes exactly 12: ten buttons or choices and two fields. One more step before
  // the receipt breaks the limit.
  assert.ok(taps <= MOST_TAPS, `${taps} taps`);

  await page.getByRole('button', { name: 'Bagong benta', exact: true }).tap();
  for (const [asked, found] of [
    ['yosi', 'Idagdag sa cart: Sigarilyo, Red tingi'],
    ['sardinas', 'Idagdag sa cart: Spanish Style Sardines 155 g'],
  ]) {
    await page
      .getByRole('textbox')
      .first()
      .fill(asked ?? '');
    // Waiting fails if several buttons match, so the name has to single out one product.
    await page.getByRole('button', { name: found }).waitFor();
  }
}
